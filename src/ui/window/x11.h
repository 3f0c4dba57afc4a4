// For what only X11 itself can tell or do.
#pragma once

#include <QGuiApplication>

#include <cstdlib>
#include <memory>

#include <xcb/xcb.h>

namespace reader::x11 {

template <typename T> using Reply = std::unique_ptr<T, decltype(&std::free)>;
template <typename T> Reply<T> own(T* reply) { return {reply, std::free}; }

// Null without X11.
inline xcb_connection_t* connection()
{
    const auto* application = qGuiApp->nativeInterface<QNativeInterface::QX11Application>();
    return application ? application->connection() : nullptr;
}

// Of a name that window managers know; none when the server can't answer.
inline xcb_atom_t atomOf(xcb_connection_t* x, const QByteArray& name)
{
    const auto atom = own(xcb_intern_atom_reply(x, xcb_intern_atom(x, false, quint16(name.size()), name.constData()), nullptr));
    return atom ? atom->atom : xcb_atom_t(XCB_ATOM_NONE);
}

inline xcb_window_t rootWindow(xcb_connection_t* x) { return xcb_setup_roots_iterator(xcb_get_setup(x)).data->root; }

}
