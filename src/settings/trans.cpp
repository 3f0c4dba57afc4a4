#include "settings/trans.h"

namespace reader {

QString Trans::tr(const QString& key) { return key; }

QString Trans::tr(const QString& key, const QHash<QString, QString>& parameters) { return key; }

}
