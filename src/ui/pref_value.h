// A preference that a view follows by its stored name: PrefValue { key: "fontSize"; onChanged: … }
#pragma once

#include "base/subscription.h"

#include <QObject>
#include <QVariant>

namespace reader {

class PrefValue : public QObject {
    Q_OBJECT
    Q_PROPERTY(QString key READ key WRITE setKey NOTIFY changed)
    // Undefined while nothing is stored.
    Q_PROPERTY(QVariant value READ value NOTIFY changed)

public:
    using QObject::QObject;

    const QString& key() const { return m_key; }
    void setKey(const QString& key);
    QVariant value() const;

signals:
    void changed();

private:
    QString m_key;
    Subscription m_changes;
};

}
