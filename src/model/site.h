// A saved web site: a favourite, a visited page or a search engine.
#pragma once

#include "base/json.h"

#include <QDateTime>

namespace reader {

struct Site {
    QString id;
    QString name;
    // For search engines a template with "{query}".
    QString url;
    QString icon;
    bool top = false;
    // Of a visited page: its address as it was loaded.
    QString reserved;
    QDateTime createAt = QDateTime::currentDateTime();
    QDateTime updateAt = QDateTime::currentDateTime();

    // One row for each address, however its URL is encoded.
    static Site unique(const QString& name, const QString& url, const QString& icon = {});
    // A new row at every call.
    static Site repeatable(const QString& name, const QString& url);
    // With its links in the form in which they are stored and compared.
    Site persisted() const;
    Json toJson() const;
    QString toString() const { return toText(toJson()); }
};

}
