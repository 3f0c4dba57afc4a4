#include "settings/trans.h"

#include "base/event_bus.h"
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

}

QString Trans::tr(const QString& key)
{
    const QReadLocker locker(&current().lock);
    for (const auto* table : current().tables) {
        if (const auto text = table->constFind(key); text != table->constEnd())
            return *text;
    }
    return key;
}

QString Trans::tr(const QString& key, const Parameters& parameters)
{
    QString text = tr(key);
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
        if (tables == current().tables)
            return;
        current().tables = std::move(tables);
        current().gap = locale.language == u"zh" ? QString() : u" "_qs;
    }
    Event::bus().fire(LanguageEvent {});
}

}
