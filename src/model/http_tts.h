// A speech engine behind an address that turns text into audio.
#pragma once

#include "base/json.h"

#include <QString>

namespace reader {

struct HttpTts {
    qint64 id;
    QString name;
    QString url;
    QString contentType;
    QString concurrentRate;
    QString loginUrl;
    QString loginUi;
    QString header;
    QString jsLib;
    qint64 enabledCookieJar;
    QString loginCheckJs;
    qint64 lastUpdateTime;

    Json toJson() const;
    QString toString() const { return toText(toJson()); }
};

}
