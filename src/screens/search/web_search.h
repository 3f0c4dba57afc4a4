// The search engines that look for a keyword on the web: for whoever has no sources, and for what they don't find.
#pragma once

#include "base/reload.h"
#include "base/subscription.h"
#include "model/site.h"

#include <qqmlregistration.h>
#include <QStringList>

namespace reader {

class WebSearch : public QObject {
    Q_OBJECT
    QML_ELEMENT
    // Their names.
    Q_PROPERTY(QStringList engines READ engines NOTIFY changed)

public:
    WebSearch();

    QStringList engines() const;
    Q_INVOKABLE void open(int engine, const QString& keyword) const;

signals:
    void changed();

private:
    PageTask<> load();

    QList<Site> m_engines;
    Reload m_reload {this, &WebSearch::load, QStringLiteral("loading the search engines")};
    Subscription m_changes;
};

}
