// What the libraries below have for QML.
#pragma once

#include "base/reload.h"
#include "books/long_job.h"
#include "speech/tts_service.h"
#include "ui/shared_object.h"

#include <qqmlregistration.h>

namespace reader {

// QML_FOREIGN registers reader::Reload from here, so its own header needs no QML macros. Views can
// use the type but not make one.
struct QmlReload {
    Q_GADGET
    QML_FOREIGN(reader::Reload)
    QML_NAMED_ELEMENT(Reload)
    QML_UNCREATABLE("")
};

// Registered from outside like Reload: views are handed jobs and can't create them.
struct QmlLongJob {
    Q_GADGET
    QML_FOREIGN(reader::LongJob)
    QML_NAMED_ELEMENT(LongJob)
    QML_UNCREATABLE("")
};

struct QmlSpeech {
    Q_GADGET
    QML_FOREIGN(reader::TtsService)
    QML_NAMED_ELEMENT(Speech)
    QML_SINGLETON

public:
    // QML calls this in place of a constructor. sharedObject leaves the ownership with C++, so an
    // engine that goes away doesn't delete the service.
    static TtsService* create(QQmlEngine*, QJSEngine*) { return sharedObject(TtsService::shared()); }
};

}
