// The days of a month as squares in a calendar, stronger coloured the higher their level. Painted as one item: a year of
// them would be hundreds.
#pragma once

#include <qqmlregistration.h>
#include <QDate>
#include <QHash>
#include <QQuickPaintedItem>

namespace reader {

// From 1 to 10; days that aren't there have none.
using HeatLevels = QHash<QDate, int>;

class HeatGrid : public QQuickPaintedItem {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(int year MEMBER m_year NOTIFY changed)
    Q_PROPERTY(int month MEMBER m_month NOTIFY changed)
    Q_PROPERTY(reader::HeatLevels levels MEMBER m_levels NOTIFY changed)
    // Above the squares.
    Q_PROPERTY(bool dayNumbers MEMBER m_hasDayNumbers NOTIFY changed)
    // The width that it may take.
    Q_PROPERTY(double room MEMBER m_room NOTIFY changed)

public:
    explicit HeatGrid(QQuickItem* parent = nullptr);

    void paint(QPainter* painter) override;

    // Around the squares, for their shadows.
    static constexpr int margin = 4;

signals:
    void changed();

protected:
    void componentComplete() override;

private:
    struct Measures {
        // Columns of empty squares before the first day.
        int before = 0;
        int days = 0;
        int weeks = 0;
        double block = 0;
        double gap = 0;
        // Above each square.
        double band = 0;
    };
    Measures measures() const;
    void fit();

    int m_year = 0;
    int m_month = 0;
    HeatLevels m_levels;
    bool m_hasDayNumbers = false;
    double m_room = 0;
};

}
