// A part of the reading screen. What it waits for ends with the screen.
#pragma once

#include "base/page_task.h"

namespace reader {

class Reader3rdLogic;

class ReaderPart : public QObject {
    Q_OBJECT

public:
    explicit ReaderPart(Reader3rdLogic& reader) : m_reader(reader) { }

    bool hasEnded() const;

protected:
    Reader3rdLogic& m_reader;
};

}
