// The preferences in QML: live properties by their stored names, with their defaults and limits.
//
//   checked: Prefs.drawer
//   onClicked: Prefs.drawer = true                    // stored at once
//   visible: Prefs.themeMode === "dark"               // enumerations by name
//   Prefs.names("themeMode"), Prefs.low("fontSize")   // what a row offers
//
// A settings row is one line: PrefSwitch { pref: "drawer"; label: "…" }, and its neighbours in this folder.
#pragma once

#include "base/subscription.h"
#include "settings/prefs_system.h"

#include <QQmlPropertyMap>

namespace reader {

class QmlPrefs : public QQmlPropertyMap {
    Q_OBJECT

public:
    explicit QmlPrefs(QObject* parent = nullptr);

    Q_INVOKABLE static QStringList names(const QString& key);
    Q_INVOKABLE static QVariant low(const QString& key);
    Q_INVOKABLE static QVariant high(const QString& key);
    // What people call the font that a preference names.
    Q_INVOKABLE static QString fontLabel(const QString& name) { return ReadFont::getName(name); }

protected:
    QVariant updateValue(const QString& key, const QVariant& input) override;

private:
    Subscription m_changes;
};

}
