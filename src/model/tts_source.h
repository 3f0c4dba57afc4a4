// What the rules in a voice's address run on, so that each voice's scripts keep to themselves.
#pragma once

#include "model/base_source.h"

namespace reader {

class TtsSource : public BaseSource {
public:
    // The voice's address and headers. They name the hosts that may get its logins.
    TextMap values;
    QString jsLib;
    bool enabledCookieJar = true;

    QString key() const override { return valueOf(values, QStringLiteral("url")).value_or(QString()); }
    std::optional<QString> headerRule() const override { return valueOf(values, QStringLiteral("header")); }
    bool usesCookieJar() const override { return enabledCookieJar; }
    Json toJson() const override { return reader::toJson(values); }
};

}
