// Watches what the user does in a web page, which has its own use for most of it: tells which way the user scrolls, counts
// clicks for the page's questions, and lets Escape and the mouse's back button leave the page.
#pragma once

#include <QElapsedTimer>
#include <QJSValue>
#include <QObject>
#include <QPointer>
#include <qqmlregistration.h>

class QQuickItem;

namespace reader {

class InAppWebView;

class PageInput : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")

public:
    explicit PageInput(InAppWebView& page) : m_page(page) { }

    void watch(QQuickItem* item);

    // The page is scrolled down by `y` now, be it by the user or by itself.
    Q_INVOKABLE void onScrollChanged(double y);
    // Since a finger touched it last.
    Q_INVOKABLE bool hasScrolled() const { return m_hasScrolled; }
    // The page may use Escape for itself. If it doesn't, or when Escape comes again, the user leaves.
    Q_INVOKABLE void passEscape();
    // Whether the page has had Escape.
    Q_INVOKABLE bool takeEscape() { return !std::exchange(m_escaping, nullptr).isNull(); }
    Q_INVOKABLE void leave();
    // Calls at once, or when the page has heard that the button or finger which is down now has gone up.
    Q_INVOKABLE void whenReleased(const QJSValue& call);

signals:
    void released();
    // The user scrolls the page up or down. What scrolls by itself isn't told.
    void scrolled(bool down);

protected:
    bool eventFilter(QObject* item, QEvent* event) override;

private:
    void pressEscape(QObject* item);

    InAppWebView& m_page;

    double m_scrollOffset = 0;
    QElapsedTimer m_sinceScroll;
    bool m_isPressed = false;
    bool m_isDragged = false;
    bool m_hasScrolled = false;

    // The engine's item that is to get Escape.
    QPointer<QObject> m_escaping;
    bool m_isPassingEscape = false;
    bool m_hasEscaped = false;
};

}
