/*
 * Turns one key combination into pressed(), by one of three ways: a key grabbed from X11, a
 * binding of the desktop's portal, or key events in the program's own windows. set() drops the old
 * key and tries the portal if there is one, else the grab. The native filter reports the grabbed
 * key and moves the grab when the layout changes; the other filter steps in while isGlobal() is
 * false. m_keyCode tells whether a grab is held.
 */
#include "ui/window/global_hot_key.h"

#include "ui/window/key_codes.h"
#include "ui/window/x11.h"

#include <QCoreApplication>
#include <QDebug>
#include <QKeyEvent>

namespace reader {

using namespace x11;

namespace {

// The lock modifiers are left out, so their state doesn't matter when a press is compared.
constexpr quint16 relevant = XCB_MOD_MASK_SHIFT | XCB_MOD_MASK_CONTROL | XCB_MOD_MASK_1 | XCB_MOD_MASK_4;
// With Caps Lock and Num Lock on or off, the same key counts as four.
constexpr quint16 locks[] = {0, XCB_MOD_MASK_LOCK, XCB_MOD_MASK_2, XCB_MOD_MASK_LOCK | XCB_MOD_MASK_2};

quint16 x11Modifiers(const HotKey& hotKey)
{
    quint16 mask = 0;
    for (const HotKeyModifier modifier : hotKey.modifiers) {
        switch (modifier) {
        case HotKeyModifier::alt:
            mask |= XCB_MOD_MASK_1;
            break;
        case HotKeyModifier::control:
            mask |= XCB_MOD_MASK_CONTROL;
            break;
        case HotKeyModifier::meta:
            mask |= XCB_MOD_MASK_4;
            break;
        case HotKeyModifier::shift:
            mask |= XCB_MOD_MASK_SHIFT;
            break;
        // These have no bit in the mask, so canBeGlobal() and matches() have to look at them
        // separately.
        case HotKeyModifier::capsLock:
        case HotKeyModifier::fn:
            break;
        }
    }
    return mask;
}

// Made from the X11 mask, so that a grabbed key and one pressed in a window agree on the
// modifiers.
Qt::KeyboardModifiers qtModifiers(const HotKey& hotKey)
{
    const quint16 mask = x11Modifiers(hotKey);
    Qt::KeyboardModifiers modifiers;
    modifiers.setFlag(Qt::ShiftModifier, mask & XCB_MOD_MASK_SHIFT);
    modifiers.setFlag(Qt::ControlModifier, mask & XCB_MOD_MASK_CONTROL);
    modifiers.setFlag(Qt::AltModifier, mask & XCB_MOD_MASK_1);
    modifiers.setFlag(Qt::MetaModifier, mask & XCB_MOD_MASK_4);
    return modifiers;
}

// The key that writes the character in each layout, without Shift if there is one.
GlobalHotKey::Keys keysOf(xcb_connection_t* x, qint64 character)
{
    GlobalHotKey::Keys keys {};
    const xcb_setup_t* setup = xcb_get_setup(x);
    const int count = setup->max_keycode - setup->min_keycode + 1;
    const auto mapping
        = own(xcb_get_keyboard_mapping_reply(x, xcb_get_keyboard_mapping(x, setup->min_keycode, quint8(count)), nullptr));
    if (!mapping)
        return keys;
    const xcb_keysym_t* symbols = xcb_get_keyboard_mapping_keysyms(mapping.get());
    const int columns = mapping->keysyms_per_keycode;
    // Characters beyond Latin-1 have their code with a mark in front.
    const xcb_keysym_t wanted = character < 0x100 ? xcb_keysym_t(character) : xcb_keysym_t(character | 0x01000000);
    // Goes through all keys in one column before the next, so a key that writes the character
    // without Shift wins. The table itself lies key by key: with 248 keys from code 8 and 7
    // columns, place 250 is column 1 of key 2, symbol 15, code 10.
    for (int place = 0; place < columns * count; ++place) {
        const int key = place % count, column = place / count;
        // The first two layouts have two columns each, and the others the rest.
        quint8& code = keys[std::min<size_t>(size_t(column) / 2, keys.size() - 1)];
        if (code == 0 && symbols[key * columns + column] == wanted)
            code = quint8(setup->min_keycode + key);
    }
    // A Russian layout has no Q: the key that has it in another one counts there.
    const auto found = std::ranges::find_if(keys, [](quint8 code) { return code != 0; });
    // So {0, 24, 0} becomes {24, 24, 24}. If no layout has the character, all stay 0 and grabKey()
    // refuses.
    if (found != keys.end())
        std::ranges::replace(keys, 0, quint8(*found));
    return keys;
}

// The number of the layout in use.
size_t layoutInUse(xcb_connection_t* x)
{
    const auto pointer = own(xcb_query_pointer_reply(x, xcb_query_pointer(x, rootWindow(x)), nullptr));
    // Bits 13 and 14 hold the layout: a mask of 0x2010 gives 1, the second. Without an answer the
    // first one counts.
    return pointer ? pointer->mask >> 13 & 3 : 0;
}

// What events of the keyboard's state begin with.
quint8 keyboardEvents(xcb_connection_t* x)
{
    const QByteArray name = "XKEYBOARD";
    const auto extension
        = own(xcb_query_extension_reply(x, xcb_query_extension(x, quint16(name.size()), name.constData()), nullptr));
    return extension ? extension->first_event : 0;
}

// Nobody sees Fn, and only the window with the focus sees whether Caps Lock is held. Without them, the plain key would count.
bool canBeGlobal(const HotKey& hotKey)
{
    return !hotKey.modifiers.contains(HotKeyModifier::capsLock) && !hotKey.modifiers.contains(HotKeyModifier::fn);
}

// Compares by the key's position if the hot key has a usage code, else by its character. One of
// the two must be set, which eventFilter() checks beforehand.
bool matches(const HotKey& hotKey, const QKeyEvent& event, bool capsLockHeld)
{
    if (hotKey.modifiers.contains(HotKeyModifier::fn) || (hotKey.modifiers.contains(HotKeyModifier::capsLock) && !capsLockHeld))
        return false;
    constexpr auto modifiers = Qt::ShiftModifier | Qt::ControlModifier | Qt::AltModifier | Qt::MetaModifier;
    if ((event.modifiers() & modifiers) != qtModifiers(hotKey))
        return false;
    const qint64 usage = KeyCodes::usageOfScanCode(event.nativeScanCode());
    if (hotKey.usageCode)
        return usage == *hotKey.usageCode;
    // With Shift, digits arrive as other characters.
    constexpr qint64 one = 0x7001e;
    // The digit keys run from 1 to 9 and then 0: 0x7001e gives (0 + 1) % 10 = 1, and 0x70027 gives
    // (9 + 1) % 10 = 0.
    if (usage >= one && usage < one + 10)
        return *hotKey.keyId == '0' + (usage - one + 1) % 10;
    return QChar::toUpper(char32_t(*hotKey.keyId)) == char32_t(event.key());
}

}

GlobalHotKey::GlobalHotKey()
{
    // The application object must exist before this one, as both filters are installed on it.
    qGuiApp->installNativeEventFilter(this);
    qGuiApp->installEventFilter(this);
    // On Wayland, programs that use X11 get only the keys pressed in windows of their kind.
    if (qEnvironmentVariableIsSet("WAYLAND_DISPLAY")) {
        m_portal = std::make_unique<PortalHotKey>();
        // pause() leaves the portal's binding in place, so presses that arrive meanwhile are
        // dropped here.
        connect(m_portal.get(), &PortalHotKey::pressed, this, [this] {
            if (!m_paused)
                emit pressed();
        });
        connect(m_portal.get(), &PortalHotKey::refused, this, &GlobalHotKey::report);
    }
}

GlobalHotKey::~GlobalHotKey() { release(); }

void GlobalHotKey::set(const HotKey& hotKey)
{
    // Has to come before the early return: with the portal, setting the same key again only needs
    // to end the pause.
    m_paused = false;
    // The desktop may ask the user at each binding.
    if (m_portal && hotKey == m_hotKey)
        return;
    // Must come before m_hotKey changes, because the grab is undone with the modifiers of the old
    // key.
    release();
    m_hotKey = hotKey.isShortcut() ? hotKey : HotKey();
    // A key that is no shortcut has just been replaced by an empty one. One of narrower scope
    // stays in m_hotKey, where eventFilter() finds it.
    if (m_hotKey != hotKey || hotKey.scope != HotKeyScope::system)
        return;
    if (m_portal && canBeGlobal(hotKey))
        m_portal->set(hotKey);
    else if (!grab())
        report();
}

void GlobalHotKey::pause()
{
    m_paused = true;
    if (!m_portal)
        release();
}

void GlobalHotKey::report() { qInfo().noquote() << "--> the boss key works only while the program has the focus"; }

bool GlobalHotKey::grab()
{
    xcb_connection_t* x = connection();
    if (!x || m_portal || !canBeGlobal(m_hotKey) || (!m_hotKey.keyId && !m_hotKey.usageCode))
        return false;
    // A position is the same key in every layout; equal codes spare nativeEventFilter() the
    // question for the layout.
    if (m_hotKey.usageCode)
        m_keys.fill(quint8(KeyCodes::scanCodeOfUsage(*m_hotKey.usageCode)));
    else
        m_keys = keysOf(x, *m_hotKey.keyId);
    m_keyboardEvents = keyboardEvents(x);
    return grabKey();
}

// A fourth layout, number 3, shares the last place with the third.
quint8 GlobalHotKey::keyInUse() const { return m_keys[std::min(layoutInUse(connection()), m_keys.size() - 1)]; }

bool GlobalHotKey::grabKey()
{
    xcb_connection_t* x = connection();
    const quint8 keyCode = keyInUse();
    if (keyCode == 0)
        return false;
    // Set before the requests, since release() needs it to undo those already granted when a later
    // one fails.
    m_keyCode = keyCode;
    for (const quint16 lock : locks) {
        const auto request = xcb_grab_key_checked(
            x, true, rootWindow(x), x11Modifiers(m_hotKey) | lock, keyCode, XCB_GRAB_MODE_ASYNC, XCB_GRAB_MODE_ASYNC);
        // Waits for the server's answer, which is an error if another program holds the
        // combination.
        if (own(xcb_request_check(x, request))) {
            release();
            return false;
        }
    }
    return true;
}

void GlobalHotKey::release()
{
    if (m_portal)
        m_portal->release();
    xcb_connection_t* x = m_keyCode ? connection() : nullptr;
    if (!x)
        return;
    for (const quint16 lock : locks)
        xcb_ungrab_key(x, m_keyCode, rootWindow(x), x11Modifiers(m_hotKey) | lock);
    // The requests only wait in a buffer until then, and the key would stay grabbed.
    xcb_flush(x);
    m_keyCode = 0;
}

bool GlobalHotKey::nativeEventFilter(const QByteArray& type, void* message, qintptr* result)
{
    if (m_keyCode == 0 || type != "xcb_generic_event_t")
        return false;
    const auto* event = static_cast<xcb_key_press_event_t*>(message);
    // The top bit only marks events that another client has sent.
    const int kind = event->response_type & 0x7f;
    const bool isOneKey = std::ranges::count(m_keys, m_keyCode) == std::ssize(m_keys);
    // The character may lie on another key in the new layout. If the new grab fails, m_keyCode is
    // 0 and eventFilter() takes over.
    if (kind == m_keyboardEvents && !isOneKey && keyInUse() != m_keyCode) {
        release();
        grabKey();
        return false;
    }
    if ((kind != XCB_KEY_PRESS && kind != XCB_KEY_RELEASE) || event->detail != m_keyCode)
        return false;
    if (kind == XCB_KEY_RELEASE) {
        m_held = false;
        // In auto-repeat the release bears the same time as the press after it: a release and a
        // press both at 5000 mean a key still held.
        m_releaseTime = event->time;
        return false;
    }
    // Ctrl+Alt with Num Lock arrives as 0x1c; the mask leaves 0x0c, which is Ctrl+Alt.
    if ((event->state & relevant) != x11Modifiers(m_hotKey))
        return false;
    // A held key repeats, with or without releases in between.
    const bool repeated = m_held || event->time == m_releaseTime;
    m_held = true;
    if (!repeated)
        emit pressed();
    return true;
}

bool GlobalHotKey::eventFilter(QObject* watched, QEvent* event)
{
    const bool isPress = event->type() == QEvent::KeyPress;
    // The application's filter sees an event again for each object it is passed on to; looking at
    // windows alone counts it once.
    if (isGlobal() || (!isPress && event->type() != QEvent::KeyRelease) || !watched->isWindowType())
        return false;
    const auto& key = static_cast<const QKeyEvent&>(*event);
    // Noted before the test for a pause, so that the state is right when the hot key is set again.
    if (key.key() == Qt::Key_CapsLock && !key.isAutoRepeat())
        m_capsLockHeld = isPress;
    if (!isPress || m_paused || (!m_hotKey.keyId && !m_hotKey.usageCode) || !matches(m_hotKey, key, m_capsLockHeld))
        return false;
    // Repeats are swallowed too but not reported.
    if (!key.isAutoRepeat())
        emit pressed();
    return true;
}

}
