/*
 * Builds a hot key from each key press while the item has the focus, and stores and announces it
 * if it is a shortcut. Caps Lock is tracked by its own presses and releases, since Qt's modifiers
 * don't tell whether it is held. For as long as the focus lasts, a filter on the window watches
 * for presses outside the item.
 */
#include "ui/window/hot_key_recorder.h"

#include "ui/window/key_codes.h"

#include <QKeyEvent>
#include <QQuickWindow>

namespace reader {

namespace {

std::optional<HotKeyModifier> modifierOf(int key)
{
    switch (key) {
    case Qt::Key_Alt:
    case Qt::Key_AltGr:
        return HotKeyModifier::alt;
    case Qt::Key_CapsLock:
        return HotKeyModifier::capsLock;
    case Qt::Key_Control:
        return HotKeyModifier::control;
    case Qt::Key_Meta:
    case Qt::Key_Super_L:
    case Qt::Key_Super_R:
        return HotKeyModifier::meta;
    case Qt::Key_Shift:
        return HotKeyModifier::shift;
    default:
        return std::nullopt;
    }
}

QString capOf(HotKeyModifier modifier)
{
    switch (modifier) {
    case HotKeyModifier::alt:
        return QStringLiteral("Alt");
    case HotKeyModifier::capsLock:
        return QStringLiteral("Caps Lock");
    case HotKeyModifier::control:
        return QStringLiteral("Ctrl");
    case HotKeyModifier::fn:
        return QStringLiteral("Fn");
    case HotKeyModifier::meta:
        return QStringLiteral("Super");
    case HotKeyModifier::shift:
        return QStringLiteral("Shift");
    }
    return {};
}

}

void HotKeyRecorder::setHotKey(const QVariant& hotKey)
{
    // A value of any other type, such as undefined from QML, clears the hot key.
    m_hotKey = hotKey.metaType() == QMetaType::fromType<HotKey>() ? std::optional(hotKey.value<HotKey>()) : std::nullopt;
    emit changed();
}

QStringList HotKeyRecorder::caps() const
{
    if (!m_hotKey)
        return {};
    QStringList caps;
    for (const HotKeyModifier modifier : m_hotKey->modifiers)
        caps.append(capOf(modifier));
    if (m_hotKey->usageCode)
        caps.append(KeyCodes::capOfUsage(*m_hotKey->usageCode));
    else if (m_hotKey->keyId)
        caps.append(QString::fromUcs4(std::array {char32_t(*m_hotKey->keyId)}.data(), 1).toUpper());
    return caps;
}

void HotKeyRecorder::keyPressEvent(QKeyEvent* event)
{
    const auto own = modifierOf(event->key());
    const Qt::KeyboardModifiers held = event->modifiers();
    // The fixed order gives the same list whichever modifier was pressed first.
    const std::pair<HotKeyModifier, bool> candidates[] = {
        {HotKeyModifier::alt, held.testFlag(Qt::AltModifier)},
        {HotKeyModifier::capsLock, m_capsLockHeld},
        {HotKeyModifier::control, held.testFlag(Qt::ControlModifier)},
        {HotKeyModifier::meta, held.testFlag(Qt::MetaModifier)},
        {HotKeyModifier::shift, held.testFlag(Qt::ShiftModifier)},
    };
    if (own == HotKeyModifier::capsLock)
        m_capsLockHeld = true;

    QList<HotKeyModifier> modifiers;
    for (const auto& [modifier, active] : candidates) {
        // A modifier key doesn't count as held together with itself: Ctrl alone leaves the list
        // empty, and Shift pressed while Ctrl is held leaves only Ctrl.
        if (active && own != modifier)
            modifiers.append(modifier);
    }
    // Shift+Tab has a modifier, so it needs its own test below to go on moving the focus.
    const qint64 usage = KeyCodes::usageOfScanCode(event->nativeScanCode());
    // Tab and Escape keep their meaning.
    if (modifiers.isEmpty() || usage == 0 || event->key() == Qt::Key_Backtab)
        return event->ignore();
    // Starts from the present hot key to keep its other settings, such as the scope. The character
    // goes, as the position now identifies the key.
    HotKey hotKey = m_hotKey.value_or(HotKey());
    hotKey.keyId.reset();
    hotKey.usageCode = usage;
    hotKey.modifiers = modifiers;
    if (!hotKey.isShortcut()) {
        // A modifier may be only the start of a longer combination, so it is passed over silently.
        if (!own)
            emit refused();
        return;
    }
    m_hotKey = hotKey;
    emit changed();
    // The local variable hides the method of the same name, hence "this".
    emit recorded(this->hotKey());
}

void HotKeyRecorder::keyReleaseEvent(QKeyEvent* event)
{
    if (event->key() == Qt::Key_CapsLock && !event->isAutoRepeat())
        m_capsLockHeld = false;
}

void HotKeyRecorder::focusInEvent(QFocusEvent* event)
{
    // Presses beside the item don't reach it, but they do pass through the window.
    window()->installEventFilter(this);
    QQuickItem::focusInEvent(event);
}

void HotKeyRecorder::focusOutEvent(QFocusEvent* event)
{
    // The release of Caps Lock would go elsewhere once the focus is gone, and the key would seem
    // held for ever.
    m_capsLockHeld = false;
    // The item may have left its window by now.
    if (window())
        window()->removeEventFilter(this);
    QQuickItem::focusOutEvent(event);
}

bool HotKeyRecorder::eventFilter(QObject*, QEvent* event)
{
    const bool pressed = event->type() == QEvent::MouseButtonPress || event->type() == QEvent::TouchBegin;
    if (pressed && !contains(mapFromScene(static_cast<QPointerEvent*>(event)->points().first().scenePosition())))
        setFocus(false);
    // The press still reaches what it was aimed at.
    return false;
}

}
