// What a BarChart shows.
#pragma once

#include <qqmlregistration.h>
#include <QMetaType>
#include <QStringList>

namespace reader {

class BarChartData {
    Q_GADGET
    QML_ANONYMOUS
    Q_PROPERTY(QList<double> heights MEMBER heights)
    // Below the bars; empty where there is none.
    Q_PROPERTY(QStringList labels MEMBER labels)
    // How high the chart reaches, and where its lines lie.
    Q_PROPERTY(double top MEMBER top)
    Q_PROPERTY(QList<int> lines MEMBER lines)
    // Stands after the numbers of the lines.
    Q_PROPERTY(QString unit MEMBER unit)

public:
    QList<double> heights;
    QStringList labels;
    double top = 1;
    QList<int> lines;
    QString unit;

    bool operator==(const BarChartData&) const = default;
};

}
