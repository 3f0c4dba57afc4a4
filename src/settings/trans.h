// The texts shown to the user, by key.
#pragma once

#include <QHash>
#include <QString>

namespace reader::Trans {

// The text in the current language; "@name" in it stands for the parameter of that name. The key when there is none.
QString tr(const QString& key);
QString tr(const QString& key, const QHash<QString, QString>& parameters);

}
