/*
 * Turns a source's exploreUrl into its list of categories and keeps that list while the program
 * runs. getDiscoveryChildren looks in a cache shared by all threads; on a miss it calls build,
 * which first runs the text if it is marked as a script and then reads the outcome as a JSON array
 * or as lines. Entries without an address are dropped and the rest are stamped with their source
 * before the list is stored. An error other than cancellation is logged and leaves an empty list,
 * which is stored like any other.
 */
#include "model/book_source_explore.h"

#include "base/string_ext.h"
#include "base/task.h"
#include "model/book_source.h"
#include "model/record_reader.h"
#include "script/js_engine.h"

#include <QDebug>
#include <QHash>
#include <QMutex>

namespace reader {

namespace {

// Between "<js>" and the last tag, or all that follows "@js:".
QString scriptIn(const QString& text)
{
    if (text.startsWith('@'))
        return text.sliced(4);
    const qsizetype end = text.lastIndexOf('<');
    // The opening tag's own "<" is at 0, so a missing end tag gives 0 here. "<js>abc</js>" gives
    // 7, and the three characters from 4 on are "abc".
    if (end < 4)
        throw Error(QStringLiteral("the script has no end"));
    return text.sliced(4, end - 4);
}

QList<DiscoveryChildPtr> fromArray(const QString& text)
{
    QList<DiscoveryChildPtr> children;
    const Json json = tryJsonDecode(text);
    if (json.is_array()) {
        for (const Json& entry : json)
            children.append(DiscoveryChild::fromJson(entry));
    }
    return children;
}

// "title::address", separated by line feeds or "&&".
QList<DiscoveryChildPtr> fromLines(QString text)
{
    QList<DiscoveryChildPtr> children;
    for (const QString& line : text.replace(QLatin1StringView("&&"), QLatin1StringView("\n")).split('\n')) {
        // "A::/a&&B" makes two entries. "B" has no second part, so its address is empty and
        // getDiscoveryChildren drops it.
        const QStringList parts = line.split(QStringLiteral("::"));
        auto child = std::make_shared<DiscoveryChild>();
        child->title = StringExt::trim(parts[0]);
        child->url = StringExt::trim(parts.value(1));
        children.append(child);
    }
    return children;
}

QList<DiscoveryChildPtr> build(const BookSource& source)
{
    QString text = source.exploreUrl;
    if (text.startsWith(QLatin1StringView("<js>"), Qt::CaseInsensitive)
        || text.startsWith(QLatin1StringView("@js:"), Qt::CaseInsensitive)) {
        // On a copy, whose engine ends with it.
        BookSource copy {BookSourceFields(source)};
        copy.sourceJsEngine = source.sourceJsEngine;
        // An engine made here carries the source's cancel token. Without token or engine, the
        // choice is left to evalJS.
        if (!copy.sourceJsEngine && source.cancelToken)
            copy.sourceJsEngine = JsEngine::withPresets({.cancel = *source.cancelToken});
        const Json result = copy.evalJS(scriptIn(text));
        // A null result becomes the empty text, whose single line has no address, so no category
        // remains.
        text = result.is_null() ? QString() : textFormOf(result);
    }
    return text.startsWith('[') ? fromArray(text) : fromLines(text);
}

}

QList<DiscoveryChildPtr> BookSourceExplore::getDiscoveryChildren(const BookSource& source)
{
    if (source.exploreUrl.isEmpty())
        return {};

    static QMutex mutex;
    static QHash<QString, QList<DiscoveryChildPtr>> cache;
    // The description is part of the key, so a source whose exploreUrl was edited is built anew.
    const QString key = StringExt::md5Code(source.bookSourceUrl + source.exploreUrl);
    {
        // Held for the lookup only: build may run a script, and other sources shouldn't wait for
        // it.
        QMutexLocker lock(&mutex);
        if (const auto known = cache.constFind(key); known != cache.cend())
            return *known;
    }

    QList<DiscoveryChildPtr> children;
    try {
        children = build(source);
    } catch (const CancelledError&) {
        // Nobody knows them yet.
        throw;
    } catch (...) {
        qWarning().noquote() << "getDiscoveryChildren Error:" << currentErrorText();
    }
    children.removeIf([](const DiscoveryChildPtr& child) { return child->url.isEmpty(); });
    for (const auto& child : children) {
        // Must come before the insertion below, after which other threads share these same
        // objects.
        child->parent = source.bookSourceName;
        child->baseUrl = source.bookSourceUrl;
    }

    QMutexLocker lock(&mutex);
    // Another thread may have been faster.
    if (const auto known = cache.constFind(key); known != cache.cend())
        return *known;
    return *cache.insert(key, children);
}

}
