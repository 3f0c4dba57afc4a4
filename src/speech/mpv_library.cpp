/*
 * Opens libmpv at run time and looks up the functions that the program calls, so that it needn't
 * be linked. The library is never closed, since the pointers are good only while it is loaded.
 */
#include "speech/mpv_library.h"

#include "base/task.h"

#include <dlfcn.h>

namespace reader {

namespace {

// F comes from the member that is filled, whose type is taken from mpv's own header.
template <typename F> void find(void* library, const char* name, F& function)
{
    function = reinterpret_cast<F>(dlsym(library, name));
    if (!function)
        throw Error(QStringLiteral("libmpv lacks ") + QString::fromLatin1(name));
}

MpvLibrary open()
{
    void* const library = dlopen("libmpv.so.2", RTLD_LAZY | RTLD_LOCAL);
    if (!library)
        throw Error(QStringLiteral("libmpv is missing: ") + QString::fromUtf8(dlerror()));
    MpvLibrary mpv;
    find(library, "mpv_create", mpv.create);
    find(library, "mpv_initialize", mpv.initialize);
    find(library, "mpv_terminate_destroy", mpv.terminate_destroy);
    find(library, "mpv_set_option_string", mpv.set_option_string);
    find(library, "mpv_set_property_async", mpv.set_property_async);
    find(library, "mpv_get_property_async", mpv.get_property_async);
    find(library, "mpv_command_node_async", mpv.command_node_async);
    find(library, "mpv_request_log_messages", mpv.request_log_messages);
    find(library, "mpv_set_wakeup_callback", mpv.set_wakeup_callback);
    find(library, "mpv_wait_event", mpv.wait_event);
    find(library, "mpv_error_string", mpv.error_string);
    return mpv;
}

}

const MpvLibrary& MpvLibrary::load()
{
    // Threads that come at once wait for the first one. If open() throws, the next call tries
    // again.
    static const MpvLibrary mpv = open();
    return mpv;
}

}
