// The texts of the program in QML: `Trans.tr("common_cancel")`, `Trans.tr("shelf_count", {count: 3})`. Bindings that use
// it follow when the user changes the language.
#pragma once

#include "base/subscription.h"
#include "settings/trans.h"

#include <QJSValue>
#include <QObject>

namespace reader {

class Translator : public QObject {
    Q_OBJECT
    // A property that holds a function: reading it ties the binding to the language.
    Q_PROPERTY(QJSValue tr READ function NOTIFY languageChanged)

public:
    static Translator& shared();

    QJSValue function();
    Q_INVOKABLE QString translate(const QString& key, const QJSValue& parameters) const;
    Q_INVOKABLE static QString joined(const QStringList& texts) { return Trans::joined(texts); }

signals:
    void languageChanged();

private:
    Translator();

    QJSValue m_function;
    Subscription m_language;
};

}
