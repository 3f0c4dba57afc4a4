// What the rules in a voice's address run on, so that each voice's scripts keep to themselves.
#pragma once

#include "model/base_source.h"

namespace reader {

class TtsSource : public BaseSource {
public:
    TextMap values;

    QString key() const override { return {}; }
    Json toJson() const override { return reader::toJson(values); }
};

}
