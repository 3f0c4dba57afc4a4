/*
 * Looks up texts in the tables of the current language, picks plural forms and puts in parameters.
 * Tables and gap are shared by all threads and change together under one lock, so a reader never
 * sees the tables of one language with the gap of another.
 */
#include "settings/trans.h"

#include "base/event_bus.h"
#include "base/regex.h"
#include "settings/app_translation.h"

#include <QReadWriteLock>

namespace reader {

namespace {

struct Current {
    QReadWriteLock lock;
    std::vector<const AppTranslation::Table*> tables;
    QString gap;
};

Current& current()
{
    static Current current;
    return current;
}

// "@n {chapter|chapters}": the first word after a 1. The number is the parameter before it, else the first one given.
QString withPlurals(const QString& text, const Trans::Parameters& parameters)
{
    if (!text.contains('|'))
        return text;
    // With n = 1 and m = 3, "@n {book|books}, @m {page|pages}" becomes "@n book, @m pages". The
    // names stay in the text for tr to replace.
    static const Regex pattern("@([a-z]+[0-9]?)|\\{([^{}|]*)\\|([^{}|]*)\\}");
    QString number = parameters.isEmpty() ? QString() : parameters.first().second;
    return pattern.replace(text, [&](const Regex::Match& match) {
        if (!match.hasGroup(1))
            return match.text(number == u"1" ? 2 : 3);
        const auto named = std::ranges::find(parameters, match.text(1), &std::pair<QString, QString>::first);
        if (named != parameters.end())
            number = named->second;
        return match.text();
    });
}

QString textOf(const QString& key)
{
    const QReadLocker locker(&current().lock);
    // The first table that has the key wins, so their order is the order of fallback.
    for (const auto* table : current().tables) {
        if (const auto text = table->constFind(key); text != table->constEnd())
            return *text;
    }
    return key;
}

}

QString Trans::tr(const QString& key) { return withPlurals(textOf(key), {}); }

QString Trans::tr(const QString& key, const Parameters& parameters)
{
    // Plurals come first: they need the names still in place, and braces or bars inside a value
    // are then left alone.
    QString text = withPlurals(textOf(key), parameters);
    for (const auto& [name, value] : parameters)
        text.replace('@' + name, value);
    return text;
}

QString Trans::joined(const QStringList& texts)
{
    const QReadLocker locker(&current().lock);
    QStringList parts;
    for (const QString& text : texts)
        parts += text.trimmed();
    return parts.join(current().gap);
}

void Trans::setLocale(const Locale& locale)
{
    auto tables = AppTranslation::tablesFor(locale, AppTranslation::translations());
    {
        const QWriteLocker locker(&current().lock);
        // The same tables mean the same language for the texts, so nothing is fired.
        if (tables == current().tables)
            return;
        current().tables = std::move(tables);
        current().gap = locale.language == u"zh" ? QString() : u" "_qs;
    }
    // Fired after the block has released the lock, since a listener that calls tr would otherwise
    // wait for it forever.
    Event::bus().fire(LanguageEvent {});
}

}
