/*
 * Gives QML the program's texts through a property that holds a function. Reading `tr` yields a
 * script function that calls translate, and a language event emits languageChanged, so bindings
 * that read the property run again although the function is still the same.
 */
#include "ui/text/translator.h"

#include "base/event_bus.h"
#include "settings/trans.h"

#include <QJSEngine>
#include <QJSValueIterator>
#include <QtQml/qqml.h>

namespace reader {

Translator& Translator::shared()
{
    static Translator translator;
    return translator;
}

Translator::Translator()
{
    m_language = Event::bus().on<LanguageEvent>([this](const LanguageEvent&) { emit languageChanged(); });
}

QJSValue Translator::function()
{
    // Made at the first reading and not in the constructor: qjsEngine() finds an engine only once
    // the object has been given to QML.
    if (m_function.isUndefined()) {
        QJSEngine* engine = qjsEngine(this);
        const QJSValue make = engine->evaluate(
            QStringLiteral("(function(translator) { return (key, parameters) => translator.translate(key, parameters) })"));
        m_function = make.call({engine->toScriptValue(this)});
    }
    return m_function;
}

QString Translator::translate(const QString& key, const QJSValue& parameters) const
{
    // Called with a key alone, the parameters are undefined.
    if (!parameters.isObject())
        return Trans::tr(key);
    Trans::Parameters texts;
    for (QJSValueIterator each(parameters); each.hasNext();) {
        each.next();
        // Values go in as text: {count: 3} gives the pair "count" and "3".
        texts.append({each.name(), each.value().toString()});
    }
    return Trans::tr(key, texts);
}

}
