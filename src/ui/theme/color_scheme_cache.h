// The colours of schemes by seed, algorithm and brightness. Making one takes a script some 15 ms, so those used last
// are kept in a file, and start-up waits for none.
#pragma once

#include "base/task.h"

#include <QColor>
#include <QHash>
#include <QList>
#include <QString>

namespace reader {

class ColorSchemeCache {
public:
    static ColorSchemeCache& shared();

    // In the order of color_roles.h. The algorithm is one of those that are offered.
    QList<QRgb> colors(QRgb seed, const QString& algorithm, bool dark);
    // Makes the colours on the pool, so that colors() has them at once.
    Task<> prepare(QRgb seed, QString algorithm, bool dark);

private:
    ColorSchemeCache();
    void keep(const QString& key, const QList<QRgb>& colors);
    void save() const;

    QString m_file;
    // The one used last comes last.
    QStringList m_order;
    QHash<QString, QList<QRgb>> m_schemes;
};

}
