// Values as the texts of scripts and of the program, and back.
#include "script/js_context.h"

namespace reader {

QString JsEngine::backquoteEscape(const QString& text)
{
    QString literal = text;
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

Json tryJsonDecode(const QString& text)
{
    if (auto json = parseJson(text))
        return *json;
    if (text.trimmed().isEmpty())
        return Json();
    // A script of another engine may be waiting for this one, deep in the same stack.
    JsContext context({.stack = 1u << 20, .time = std::chrono::seconds(5)});
    const JsContext::Run run(context);
    const QString code = "JSON.stringify(" + text + ")";
    const auto literal = context.toJson(context.evaluate(code, code));
    const auto json = literal ? textOf(*literal) : std::nullopt;
    return json ? parseJson(*json).value_or(Json()) : Json();
}

std::optional<QString> jsChannelGetFirstArg(const Json& arguments)
{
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
        return value.get<QString>();
    case Json::value_t::number_float: {
        const QString number = scriptNumber(value.get<double>());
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
