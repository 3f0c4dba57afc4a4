// libmpv brings a hundred libraries of its own, which would hold up the start of the program. It is loaded when something is
// to be heard.
#pragma once

#include <mpv/client.h>

namespace reader {

struct MpvLibrary {
    decltype(&mpv_create) create;
    decltype(&mpv_initialize) initialize;
    decltype(&mpv_terminate_destroy) terminate_destroy;
    decltype(&mpv_set_option_string) set_option_string;
    decltype(&mpv_set_property_async) set_property_async;
    decltype(&mpv_get_property_async) get_property_async;
    decltype(&mpv_command_node_async) command_node_async;
    decltype(&mpv_request_log_messages) request_log_messages;
    decltype(&mpv_set_wakeup_callback) set_wakeup_callback;
    decltype(&mpv_wait_event) wait_event;
    decltype(&mpv_error_string) error_string;

    // Takes its time the first time: not for the interface thread. Throws an Error when there is none.
    static const MpvLibrary& load();
};

}
