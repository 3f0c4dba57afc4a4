// Taps and keys on the pages.
#pragma once

#include "settings/prefs_read_action.h"

#include <QObject>
#include <QPointF>
#include <QSizeF>

namespace reader {

class Reader3rdLogic;

// One of nine parts of the page: thirds of its width and height, from 0.
struct RectZone {
    int x = 1;
    int y = 1;

    static RectZone offset(const QPointF& point, const QSizeF& size);
    TapAreaAction action() const;
    bool operator==(const RectZone&) const = default;
};

class Read3rdGesture : public QObject {
    Q_OBJECT

public:
    explicit Read3rdGesture(Reader3rdLogic& reader) : m_reader(reader) { }

    void tap(const QPointF& point);
    static bool knows(int key);
    // A key was let go. True when it means something here.
    bool key(int key);
    // One of the keys for the volume was pressed. True when it turns pages instead, also below a panel.
    bool volumeKey(int key);
    // An upward swipe from the bottom edge leaves the reader, or closes its panels.
    void swipe(qreal from, qreal to, qreal height);

private:
    void onTap(RectZone zone);
    void handleTap(RectZone zone);

    Reader3rdLogic& m_reader;
};

}
