// Values as the texts of scripts and of the program, and back.
#include "script/js_context.h"

#include "base/task.h"

#include <QElapsedTimer>

namespace reader {

QString JsEngine::backquoteEscape(const QString& text)
{
    QString literal = text;
    // Backslashes first, or those that the next steps add would be doubled.
    literal.replace('\\', QLatin1String("\\\\"))
        .replace('`', QLatin1String("\\`"))
        .replace(QLatin1String("${"), QLatin1String("\\${"));
    // A template literal reads a carriage return as a line feed.
    literal.replace('\r', QLatin1String("\\r"));
    return '`' + literal + '`';
}

QString JsEngine::bindings2Js(const JsBindings& bindings)
{
    QStringList statements;
    // Names go in as they stand, so each must be one that a script can assign to. `page` with 2
    // becomes `page = 2;`, and with null `page = undefined;`.
    for (const auto& [name, value] : bindings) {
        QString literal;
        if (value.is_null())
            literal = QStringLiteral("undefined");
        else if (value.is_string())
            literal = backquoteEscape(value.get<QString>());
        else
            literal = value.is_structured() ? toText(value) : valueText(value);
        statements << name + " = " + literal + ";\n";
    }
    return statements.join('\n');
}

namespace {

constexpr std::chrono::milliseconds longestLiteral = std::chrono::seconds(5);

// Empty without a JsLiteralLimit on this thread; then each literal may take `longestLiteral`.
thread_local std::optional<std::chrono::milliseconds> literalTimeLeft;

// The JSON text of a JavaScript literal.
std::optional<QString> evaluateLiteral(const QString& text, std::chrono::milliseconds time)
{
    // A script of another engine may be waiting for this one, deep in the same stack.
    JsContext context({.stack = 1u << 20, .time = time});
    const JsContext::Run run(context);
    // As an argument, `{a: 1}` is read as an object; at the start of a statement it would be a
    // block.
    const QString code = "JSON.stringify(" + text + ")";
    const auto json = context.toJson(context.evaluate(code, code));
    return json ? textOf(*json) : std::nullopt;
}

}

JsLiteralLimit::JsLiteralLimit(std::chrono::milliseconds time) : m_around(std::exchange(literalTimeLeft, time)) { }

// Limits nest: the outer one goes on with what it had left when this one began.
JsLiteralLimit::~JsLiteralLimit() { literalTimeLeft = m_around; }

Json tryJsonDecode(const QString& text)
{
    if (auto json = parseJson(text))
        return *json;
    if (text.trimmed().isEmpty())
        return Json();
    QElapsedTimer timer;
    timer.start();
    const auto json = evaluateLiteral(text, literalTimeLeft.value_or(longestLiteral));
    // Under a limit of 100 ms, a literal that takes 60 leaves 40 for the next. The one that uses
    // up the rest throws even if it was decoded.
    if (literalTimeLeft) {
        *literalTimeLeft = std::max(*literalTimeLeft - std::chrono::milliseconds(timer.elapsed()), std::chrono::milliseconds(0));
        if (literalTimeLeft->count() == 0)
            throw Error(QStringLiteral("the literals take too long"));
    }
    return json ? parseJson(*json).value_or(Json()) : Json();
}

// The interpreter knows best which slash begins a pattern, and which quote a text.
bool isInQuotes(const QString& before, const QString& after)
{
    // Shared by all questions of this thread and replaced once a script has spent its memory.
    thread_local std::unique_ptr<JsContext> parser;
    if (!parser || parser->isSpent())
        parser = std::make_unique<JsContext>(JsLimits {.stack = 1u << 20});
    const JsContext::Run run(*parser);
    // Two compilations decide. `x = "a` alone ends within a text, so the first finds it in quotes.
    // For `x = 1 ` and `+ 2` the second reads `x = 1 @+ 2`, a syntax error, so the place is
    // outside.
    const auto errorOf = [](const QString& code) {
        const QString error = parser->compile(";\n" + code).isException() ? parser->takeError() : QString();
        // A script that has spent its stack or memory could end anywhere.
        if (!error.isEmpty() && !error.startsWith(u"SyntaxError"))
            throw Error(error);
        return error;
    };
    // Without what follows, the heads of loops and functions are read as something else. With it, this sign is an error outside
    // quotes alone.
    return errorOf(before).startsWith(u"SyntaxError: unexpected end of ") || errorOf(before + '@' + after).isEmpty();
}

QString quotable(const QString& text)
{
    QString escaped;
    for (const QChar unit : text) {
        const bool isPlain
            = unit.unicode() > 0x9f ? unit != u'\u2028' && unit != u'\u2029' : unit.isLetterOrNumber() || unit == u' ';
        escaped += isPlain ? QString(unit) : QStringLiteral("\\u%1").arg(unit.unicode(), 4, 16, QLatin1Char('0'));
    }
    return escaped;
}

QString literalOf(const Json& value)
{
    QString literal;
    // A lambda can't name itself, so it is handed to itself as `self`.
    const auto write = [&](const auto& self, const Json& part) -> void {
        if (part.is_string()) {
            literal += u'"' + quotable(part.get<QString>()) + u'"';
            return;
        }
        if (!part.is_structured()) {
            literal += toText(part);
            return;
        }
        literal += part.is_object() ? u'{' : u'[';
        // Anything written since the bracket means that an item came before, which calls for a
        // comma.
        const qsizetype start = literal.size();
        for (const auto& [key, item] : part.items()) {
            if (literal.size() > start)
                literal += u',';
            if (part.is_object())
                literal += u'"' + quotable(QString::fromStdString(key)) + u"\":"_qs;
            self(self, item);
        }
        literal += part.is_object() ? u'}' : u']';
    };
    write(write, value);
    return literal;
}

std::optional<QString> jsChannelGetFirstArg(const Json& arguments)
{
    // `front` needs the check before it: an empty array has no first item.
    return arguments.is_array() && !arguments.empty() ? textOf(arguments.front()) : std::nullopt;
}

QStringList jsChannelGetArgList(const Json& arguments)
{
    QStringList texts;
    if (arguments.is_array()) {
        for (const Json& argument : arguments)
            texts << valueText(argument);
    }
    return texts;
}

QString valueText(const Json& value)
{
    QStringList items;
    switch (value.type()) {
    case Json::value_t::string:
        // Without quotes, within lists too: `["a, b"]` and `["a", "b"]` both give `[a, b]`.
        return value.get<QString>();
    case Json::value_t::number_float: {
        const QString number = scriptNumber(value.get<double>());
        // Digits and minus signs alone mean a whole number: `3` becomes `3.0`, while `0.5` and
        // `1e+21` stay.
        const bool isWhole = std::all_of(number.begin(), number.end(), [](QChar c) { return c.isDigit() || c == '-'; });
        return isWhole ? number + ".0" : number;
    }
    case Json::value_t::array:
        for (const Json& item : value)
            items << valueText(item);
        return '[' + items.join(QLatin1String(", ")) + ']';
    case Json::value_t::object:
        for (const auto& [key, item] : value.items())
            items << QString::fromStdString(key) + ": " + valueText(item);
        return '{' + items.join(QLatin1String(", ")) + '}';
    default:
        return toText(value);
    }
}

}
