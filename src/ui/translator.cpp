/*
 * Hands scripts a function that translates a key, with named values if there are any, through
 * Trans::tr.
 */
#include "ui/translator.h"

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

QJSValue Translator::function()
{
    if (m_function.isUndefined()) {
        // Only an object that an engine already knows has one here, so a script must have met the
        // translator before.
        QJSEngine* engine = qjsEngine(this);
        const QJSValue make = engine->evaluate(
            QStringLiteral("(function(translator) { return (key, parameters) => translator.translate(key, parameters) })"));
        m_function = make.call({engine->toScriptValue(this)});
    }
    return m_function;
}

QString Translator::translate(const QString& key, const QJSValue& parameters) const
{
    if (!parameters.isObject())
        return Trans::tr(key);
    QHash<QString, QString> texts;
    for (QJSValueIterator each(parameters); each.hasNext();) {
        each.next();
        // Values become texts: {count: 3} gives "count" the text "3".
        texts.insert(each.name(), each.value().toString());
    }
    return Trans::tr(key, texts);
}

}
