// How many records there are on the pages behind some entries. In QML by their routes: logic.counts.numbers["/source"].
#pragma once

#include "base/page_task.h"

#include <qqmlregistration.h>
#include <QObject>
#include <QVariantMap>

namespace reader {

class EntryCounts : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QVariantMap numbers MEMBER m_numbers NOTIFY changed)

public:
    // Counts the records behind these routes, or behind all.
    explicit EntryCounts(QStringList routes = {}) : m_routes(std::move(routes)) { }
    void load();

signals:
    void changed();

private:
    PageTask<> count();

    QStringList m_routes;
    QVariantMap m_numbers;
    PageTask<> m_run;
};

}
