// Turns the reader's pages. Five places hold the page in view and two on each side; the reader fills them, and learns
// when another page has come into view.
//
// A position lies between pages during a turn. It counts as arrived only on a whole page.
#pragma once

#include "base/page_task.h"
#include "reader/flip/flip_layout.h"
#include "reader/pages/page_position.h"

#include <QElapsedTimer>
#include <QPointF>
#include <QPointer>
#include <QQuickWindow>
#include <QSizeF>
#include <qqmlregistration.h>

#include <array>

namespace reader {

class FlipController : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QList<QObject*> places READ places CONSTANT)
    // The ways that need views of their own.
    Q_PROPERTY(bool scrolls READ scrolls NOTIFY wayChanged)
    Q_PROPERTY(bool curls READ curls NOTIFY wayChanged)
    Q_PROPERTY(bool fades READ fades NOTIFY wayChanged)
    Q_PROPERTY(bool vertical READ isVertical NOTIFY wayChanged)
    Q_PROPERTY(QSizeF size READ size WRITE setSize NOTIFY resized)
    Q_PROPERTY(bool scrolling READ isScrolling NOTIFY scrollingChanged)
    Q_PROPERTY(bool autoReading READ isAutoReading NOTIFY autoReadingChanged)

public:
    explicit FlipController(QObject* parent = nullptr);

    // --- Pages around the one in view, from -2 to 2

    std::optional<ReaderPageData> tileAt(int place) const;
    void setTileAt(int place, const ReaderPageData& page);
    QList<QObject*> places() const;
    // The places by where they lie.
    const FlipSlot& slotAt(int place) const { return *m_slots[slotOf(place)]; }

    // How many pages there are on each side, at most 2. Until the reader says so, the places tell.
    void setReach(int back, int forward);
    bool canPrev() const;
    bool canNext() const;
    // The chapter in view has only just been asked for. Who turns on would pass it unread, and has to be patient for a moment.
    bool isAwaited(int direction) const;

    // --- Turning

    // What scrolls may go on by less than a page.
    void next(double way = 1) { turn(1, way); }
    void prev(double way = 1) { turn(-1, way); }
    // Shows the page as the next or the previous one and turns to it, after the turn under way. False when it can't turn.
    // A page that is longer than the view begins at that place; -1: it shows its end.
    PageTask<bool> jump(ReaderPageData page, bool backwards, int start = 0);
    // Ends when what was changed has been drawn.
    PageTask<> refresh();

    const FlipWay& way() const { return m_way; }
    bool scrolls() const { return m_way.mode == FlipMode::scroll; }
    bool curls() const { return m_way.mode == FlipMode::simulation; }
    bool fades() const { return m_way.mode == FlipMode::fade; }
    void setWay(const FlipWay& way);
    bool isVertical() const { return m_way.isVertical(); }

    // Moves on by itself, 2 to 11 steps of 10 pixels a second.
    bool startAutoReading();
    void stopAutoReading();
    bool isAutoReading() const { return m_isAuto; }
    void setAutoSpeed(qint64 speed);
    // Nothing moves on while nobody can see it.
    void setInSight(bool inSight);
    bool isInSight() const { return m_isInSight; }
    // Stops a movement that was left to itself, as a tap does.
    void endScrolling();

    // --- The view

    QSizeF size() const { return m_size; }
    void setSize(const QSizeF& size);
    void setWindow(QQuickWindow* window) { m_window = window; }
    bool isScrolling() const { return m_isScrolling; }
    // By hand or by itself; `scrollingChanged` tells when it rests.
    bool isMoving() const { return m_drag || m_position.isMoving(); }
    // No other turn begins yet.
    bool isTurning() const { return isMoving() || hasJustTurned(); }
    // The page in view shows more text than a moment ago. Who turns it now hasn't seen that.
    void delayTurns() { m_lastTurn.start(); }
    // While panels take the drags, these turn no page.
    void setDragDisabled(bool disabled) { m_dragDisabled = disabled; }
    PagePosition& position() { return m_position; }

    // Points are in the view's coordinates.
    void dragStart(const QPointF& point);
    void dragUpdate(const QPointF& point);
    // In pixels a second.
    void dragEnd(const QPointF& velocity);
    // What scrolls goes on by so many pixels, the others turn a page: 1 on, -1 back.
    void wheel(double way, int pages);

    // --- The curl: where the lifted corner is, from -1 to 1 and 0 to 1, and at which height it was taken.

    double curlX() const;
    double curlY() const;
    double dragOrigin() const { return m_dragOrigin; }
    bool isBackward() const { return offset() < 0; }
    double offset() const { return m_position.page() - double(m_index); }
    // Pages that scroll may rest anywhere between two.
    void setOffset(double offset);

signals:
    // Another page has come into view.
    void pageChanged();
    // The chapter's page is longer than the view, and is to show this place, as its view counts them; -1: its end.
    void placeWanted(const QString& chapter, int place);
    void resized();
    void scrollingChanged(bool isScrolling);
    void autoReadingChanged();
    void wayChanged();
    void moved();
    void sightChanged();
    // Other words are marked on the page.
    void remarked(const reader::ReaderPageData& page);

private:
    static constexpr int kPlaces = 5;
    std::size_t slotOf(int place) const { return std::size_t(((m_index + place) % kPlaces + kPlaces) % kPlaces); }
    double extent() const { return std::max(1.0, isVertical() ? m_size.height() : m_size.width()); }
    // The furthest that the position may go now.
    double low() const { return reach(-1) > 1 ? -1e9 : double(m_index - reach(-1)); }
    double high() const { return reach(1) > 1 ? 1e9 : double(m_index + reach(1)); }
    int reach(int direction) const;
    std::pair<double, double> dragRange() const;

    void onMoved();
    void updateIndex();
    void layOut();
    bool turn(int direction, double way = 1);
    bool hasJustTurned() const;
    void setScrolling(bool scrolling);
    void creep();

    std::array<FlipSlot*, kPlaces> m_slots;
    PagePosition m_position;
    // The number of the page in view, without bounds.
    qint64 m_index = 0;
    // The place whose page a jump turns to.
    std::optional<int> m_jump;
    FlipWay m_way;
    QSizeF m_size;
    QPointer<QQuickWindow> m_window;
    std::optional<std::pair<int, int>> m_reach;
    QElapsedTimer m_lastTurn;
    // Since the page in view waits for its chapter.
    QElapsedTimer m_waiting;
    bool m_isScrolling = false;
    bool m_dragDisabled = false;

    struct Drag {
        QPointF start;
        double page;
    };
    std::optional<Drag> m_drag;
    double m_minor = 0;
    double m_dragOrigin = 0;
    // Where the finger left the page.
    double m_lastDragOffset = 0;

    bool m_isAuto = false;
    bool m_isInSight = true;
    qint64 m_autoSpeed = 4;
};

}
