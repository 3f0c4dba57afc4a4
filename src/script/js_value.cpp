/*
 * Turns JSON into values of the interpreter and back. `toScript` builds from the outside in and
 * lets the finished parts go when one fails, while `fromScript` hands a value to a Reader, which
 * charges what it reads to one budget and remembers the objects it is inside of. A failure leaves
 * its reason in the context, and callers see only an exception value or an empty result. Calls
 * that may run out of memory or run script code go through `enter`, and once the interpreter was
 * left, `release` touches nothing.
 */
#include "script/js_value.h"

#include "script/js_memory.h"

#include <cmath>

namespace reader {

namespace {

// 2^53 - 1: up to here a double holds every whole number exactly.
constexpr double kMaxSafeInteger = 9007199254740991;

JSValue tooDeep(JSContext* context) { return enter<JS_ThrowRangeError>(context, "value nested too deep"); }

void release(JSContext* context, JSValue value)
{
    // What isn't freed here goes with the whole memory of the interpreter.
    if (!JsMemory::of(context).isSpent())
        JS_FreeValue(context, value);
}

JSValue toScript(JSContext* context, const Json& json, int depth)
{
    if (depth > kJsonMaxDepth)
        return tooDeep(context);
    switch (json.type()) {
    case Json::value_t::boolean:
        return JS_NewBool(context, json.get<bool>());
    case Json::value_t::number_integer:
        return JS_NewInt64(context, json.get<std::int64_t>());
    case Json::value_t::number_unsigned: {
        const auto number = json.get<std::uint64_t>();
        // 2147483647 is still an int32, 2147483648 becomes a double. Above 2^53 a double rounds.
        return number <= INT32_MAX ? JS_NewInt32(context, std::int32_t(number)) : __JS_NewFloat64(context, double(number));
    }
    case Json::value_t::number_float:
        return __JS_NewFloat64(context, json.get<double>());
    case Json::value_t::string: {
        const auto& text = json.get_ref<const std::string&>();
        return enter<JS_NewStringLen>(context, text.data(), text.size());
    }
    case Json::value_t::array: {
        const JSValue array = enter<JS_NewArray>(context);
        std::uint32_t index = 0;
        for (const Json& item : json) {
            const JSValue value = toScript(context, item, depth + 1);
            // The definition takes over `value` even when it fails, so only the array is left to
            // release.
            if (JS_IsException(value) || enter<JS_DefinePropertyValueUint32>(context, array, index++, value, JS_PROP_C_W_E) < 0) {
                release(context, array);
                return JS_EXCEPTION;
            }
        }
        return array;
    }
    case Json::value_t::object: {
        // Defined, not assigned: "__proto__" is a key like any other.
        const JSValue object = enter<JS_NewObject>(context);
        for (const auto& [key, item] : json.items()) {
            const JSValue value = toScript(context, item, depth + 1);
            // JS_ATOM_NULL stands for a failure on either side: the item couldn't be made, or
            // `enter` gave an empty result for its name.
            const JSAtom name = JS_IsException(value) ? JS_ATOM_NULL : enter<JS_NewAtomLen>(context, key.data(), key.size());
            const bool isDefined
                = name != JS_ATOM_NULL && enter<JS_DefinePropertyValue>(context, object, name, value, JS_PROP_C_W_E) >= 0;
            JS_FreeAtom(context, name);
            if (!isDefined) {
                release(context, object);
                return JS_EXCEPTION;
            }
        }
        return object;
    }
    default:
        return JS_NULL;
    }
}

// An unpaired surrogate comes as three bytes, ED A0 80 to ED BF BF, which no UTF-8 may hold.
void mendSurrogates(std::string& text)
{
    // Three bytes replace three, so the next search starts behind them either way. ED 9F BF, a
    // valid character, stays because its second byte is below A0.
    for (std::size_t i = 0; (i = text.find('\xed', i)) != std::string::npos; i += 3) {
        if (i + 2 < text.size() && static_cast<unsigned char>(text[i + 1]) >= 0xa0)
            text.replace(i, 3, "\xef\xbf\xbd");
    }
}

// Builds the JSON of a value and gives up on one that would never end.
class Reader {
public:
    Reader(JSContext* context, std::size_t memory) : m_context(context), m_memory(memory) { }

    // False when it failed; the reason waits in the context.
    bool read(JSValueConst value, Json& json)
    {
        // Even a null costs something, so `new Array(4e9)` ends at the budget and not after four
        // billion empty items.
        if (!take(sizeof(Json)))
            return false;
        switch (JS_VALUE_GET_NORM_TAG(value)) {
        case JS_TAG_NULL:
        case JS_TAG_UNDEFINED:
        case JS_TAG_UNINITIALIZED:
            return true;
        case JS_TAG_BOOL:
            json = Json(JS_VALUE_GET_BOOL(value) != 0);
            return true;
        case JS_TAG_INT:
            json = Json(std::int64_t(JS_VALUE_GET_INT(value)));
            return true;
        case JS_TAG_FLOAT64: {
            const double number = JS_VALUE_GET_FLOAT64(value);
            // 2.0 becomes the integer 2, and 2.5 stays. NaN fails the first test and infinity the
            // second, so neither reaches the cast, which is undefined for them.
            const bool isWhole = std::trunc(number) == number && std::fabs(number) <= kMaxSafeInteger;
            json = isWhole ? Json(std::int64_t(number)) : Json(number);
            return true;
        }
        case JS_TAG_OBJECT:
            // Functions become their source text, where JSON.stringify would leave them out.
            return JS_IsFunction(m_context, value) ? readText(value, json) : readObject(value, json);
        default:
            return readText(value, json);
        }
    }

private:
    bool take(std::size_t bytes)
    {
        // Compared before the subtraction, which would wrap around. What is taken never comes
        // back, so the budget covers the whole value.
        if (bytes > m_memory) {
            enter<JS_ThrowRangeError>(m_context, "value too large");
            return false;
        }
        m_memory -= bytes;
        return true;
    }

    bool readText(JSValueConst value, Json& json)
    {
        auto text = scriptToUtf8(m_context, value);
        if (!text || !take(text->size()))
            return false;
        json = Json(std::move(*text));
        return true;
    }

    bool readObject(JSValueConst value, Json& json)
    {
        void* const object = JS_VALUE_GET_PTR(value);
        if (m_open.size() >= kJsonMaxDepth) {
            tooDeep(m_context);
            return false;
        }
        // Only the objects around this one count: in `{a: x, b: x}` the same x is read twice,
        // while `x.me = x` fails.
        if (std::find(m_open.begin(), m_open.end(), object) != m_open.end()) {
            enter<JS_ThrowTypeError>(m_context, "value holds itself");
            return false;
        }
        m_open.push_back(object);
        const int isArray = enter<JS_IsArray>(m_context, value);
        const bool isRead = isArray < 0 ? false : isArray ? readItems(value, json) : readMap(value, json);
        m_open.pop_back();
        return isRead;
    }

    bool readItems(JSValueConst array, Json& json)
    {
        std::int64_t length = 0;
        const JSValue value = enter<JS_GetPropertyStr>(m_context, array, "length");
        const int isNumber = JS_IsException(value) ? -1 : enter<JS_ToInt64>(m_context, &length, value);
        release(m_context, value);
        if (isNumber < 0)
            return false;
        json = Json::array();
        for (std::int64_t i = 0; i < length; ++i) {
            if (!readProperty(enter<JS_GetPropertyUint32>(m_context, array, std::uint32_t(i)), json.emplace_back()))
                return false;
        }
        return true;
    }

    // Dates, byte buffers and the like say by `toJSON` what they are in JSON.
    bool readMap(JSValueConst object, Json& json)
    {
        const JSValue toJson = enter<JS_GetPropertyStr>(m_context, object, "toJSON");
        if (JS_IsException(toJson))
            return false;
        if (JS_IsFunction(m_context, toJson)) {
            // The result may have a `toJSON` of its own. As this object is still open, such a
            // chain ends at the depth limit.
            const JSValue result = enter<JS_Call>(m_context, toJson, object, 0, nullptr);
            release(m_context, toJson);
            return readProperty(result, json);
        }
        release(m_context, toJson);

        JSPropertyEnum* names = nullptr;
        std::uint32_t count = 0;
        // Own, enumerable and named by strings, as JSON.stringify picks them.
        if (enter<JS_GetOwnPropertyNames>(m_context, &names, &count, object, JS_GPN_STRING_MASK | JS_GPN_ENUM_ONLY) < 0)
            return false;
        json = Json::object();
        auto& entries = json.get_ref<Json::object_t&>();
        entries.reserve(count);
        bool isRead = true;
        for (std::uint32_t i = 0; i < count; ++i) {
            // After a failure the loop goes on only to free the remaining names.
            if (isRead) {
                const JSValue name = enter<JS_AtomToString>(m_context, names[i].atom);
                const auto key = scriptToUtf8(m_context, name);
                release(m_context, name);
                // Keys are unique already: looking each up again would take quadratic time.
                isRead = key && take(sizeof(*key) + key->size())
                    && readProperty(
                        enter<JS_GetProperty>(m_context, object, names[i].atom), entries.emplace_back(*key, Json()).second);
            }
            // The names lie in the interpreter's memory too, so they are left alone once it is
            // spent.
            if (JsMemory::of(m_context).isSpent())
                return false;
            JS_FreeAtom(m_context, names[i].atom);
        }
        js_free(m_context, names);
        return isRead;
    }

    // Takes over the value.
    bool readProperty(JSValue value, Json& json)
    {
        // Freeing an exception value does nothing, so a failed value may be released like any
        // other.
        const bool isRead = !JS_IsException(value) && read(value, json);
        release(m_context, value);
        return isRead;
    }

    JSContext* m_context;
    std::size_t m_memory;
    std::vector<void*> m_open; // the objects around the value that is being read
};

}

JSValue toScript(JSContext* context, const Json& json) { return toScript(context, json, 0); }

std::optional<Json> fromScript(JSContext* context, JSValueConst value, std::size_t memory)
{
    Json json;
    if (!Reader(context, memory).read(value, json))
        return std::nullopt;
    return json;
}

std::optional<std::string> scriptToUtf8(JSContext* context, JSValueConst value)
{
    std::size_t size = 0;
    // Converting an object runs its `toString`, so a script's own exception can come out here.
    // When the interpreter was left, this is null and nothing is freed.
    const char* characters = enter<JS_ToCStringLen>(context, &size, value);
    if (!characters)
        return std::nullopt;
    std::string text(characters, size);
    JS_FreeCString(context, characters);
    mendSurrogates(text);
    return text;
}

}
