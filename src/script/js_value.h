// Values between scripts and JSON.
#pragma once

#include "base/json.h"

#include <quickjs.h>

namespace reader {

// JS_EXCEPTION when the value is nested too deep or memory runs out.
JSValue toScript(JSContext* context, const Json& json);

// None when a getter failed, or when the value is nested too deep, holds itself, or takes more than `memory` bytes:
// the reason waits in the context. `undefined` becomes null, a whole number an integer, a function its text.
std::optional<Json> fromScript(JSContext* context, JSValueConst value, std::size_t memory);

// The text form of a value, with U+FFFD for unpaired surrogates. None when the conversion failed.
std::optional<std::string> scriptToUtf8(JSContext* context, JSValueConst value);

}
