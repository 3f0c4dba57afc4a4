#include "books/import/json_import.h"

#include "base/enum_names.h"
#include "base/list_ext.h"
#include "base/secrets.h"
#include "base/string_ext.h"
#include "books/book_utils.h"
#include "books/import/import_error.h"
#include "model/role_rule.h"
#include "model/rss_source.h"
#include "model/tts_provider.h"
#include "model/tts_voice.h"
#include "model/txt_toc_rule.h"
#include "net/hosts.h"
#include "script/js_engine.h"
#include "store/book_dbm.h"
#include "store/book_group_dbm.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"
#include "store/replace_rule_dbm.h"
#include "store/role_rule_dbm.h"
#include "store/rss_source_dbm.h"
#include "store/tts_provider_dbm.h"
#include "store/tts_voice_dbm.h"
#include "store/txt_toc_rule_dbm.h"

namespace reader {

QString nameOfEntry(const Json& entry, qsizetype place)
{
    for (const char* key : {"name", "bookSourceName", "sourceName", "groupName", "bookSourceUrl", "sourceUrl", "url"}) {
        if (const auto name = textOf(at(entry, key)); name && !name->isEmpty())
            return *name;
    }
    for (const char* key : {"book", "source"}) {
        if (at(entry, key).is_object())
            return nameOfEntry(at(entry, key), place);
    }
    return '#' + QString::number(place + 1);
}

namespace {

// How a list treats what is there already.
enum class ListUse { add, refresh, restore };

// Handed on, never copied: copying or freeing thousands of entries would hold the interface thread.
using Entries = std::shared_ptr<const Json>;

// For the scripts of a whole file: what stands in place of JSON may be any script.
constexpr auto kScriptTime = std::chrono::seconds(5);

// Call it inside a catch block.
QString failure(const Json& entry, qsizetype place)
{
    const QString name = nameOfEntry(entry, place);
    qWarning().noquote() << "--> import error:" << name + ':' << currentErrorText();
    try {
        throw;
    } catch (const ImportError& error) {
        return name + u": "_qs + error.message();
    } catch (...) {
        return name + u": "_qs + Trans::tr("import_failure_entry");
    }
}

// An entry without it would be of no use, or take the place of another.
void require(const QString& value, const char* key)
{
    if (value.isEmpty())
        throw ImportError("import_failure_field", {{u"name"_qs, QString::fromLatin1(key)}});
}

template <typename T> struct Records {
    QList<T> list;
    QStringList failures;
};

// On the pool: lists hold thousands of entries. One that fails doesn't keep the others out.
template <typename T, typename Read> Deferred<Records<T>> readEach(Entries list, Read read)
{
    return runOnPool([list = std::move(list), read] {
        Records<T> records;
        const JsLiteralLimit scripts(kScriptTime);
        qsizetype place = -1;
        for (const Json& entry : *list) {
            ++place;
            try {
                if (!entry.is_object())
                    throw Error(QStringLiteral("no object"));
                records.list.append(read(entry));
            } catch (...) {
                records.failures.append(failure(entry, place));
            }
        }
        return records;
    });
}

template <typename T> JsonImport stored(ImportType type, const Records<T>& records)
{
    return {type, records.list.size(), records.failures, {}};
}

// What tells one record from another, besides when it was made and what its user has done with it.
Json contentOf(Json record)
{
    for (const char* field : {"enabled", "enabledExplore", "activate", "customOrder", "bookSourceGroup", "sourceGroup", "weight",
             "respondTime", "lastUpdateTime", "speakerId", "speakerName", "customSpeakerId", "customSpeakerName", "description",
             "language", "style", "person"})
        record.erase(field);
    // Voices that were saved here are marked so.
    if (at(record, "voiceType") == "custom")
        record.erase("voiceType");
    return record;
}

enum class Change {
    none,
    rules,
    leftOut, // nothing but logins and keys, by whoever shared it
    secrets,
};

Change changeOf(const Json& own, const Json& given)
{
    if (own == given)
        return Change::none;
    const auto secrets = Secrets::in(own), others = Secrets::in(given);
    if (secrets.isEmpty() || secrets == others)
        return Change::rules;
    return others.isEmpty() && Secrets::without(own) == given ? Change::leftOut : Change::secrets;
}

// Whether the user has switched it off, which a list doesn't change.
template <typename T> bool isOff(const T& record)
{
    if constexpr (requires { record.enabled; })
        return !record.enabled;
    else if constexpr (requires { record.activate; })
        return !record.activate;
    else
        return false;
}

template <typename T> struct Sorted {
    // Records that replace nothing of the user's own, or may do so unasked.
    QList<T> free;
    qint64 freeOff = 0;
    QList<T> waiting;
    qint64 waitingOff = 0;
    QStringList waitingNames;
    bool hasSecrets = false;
    // How many were left out, since those here are more complete.
    qint64 leftOut = 0;
};

// On the pool. `known` are the user's own with the same keys.
template <typename T, typename Key>
Deferred<Sorted<T>> sortOut(QList<T> records, QList<T> known, ListUse use, Key T::* key, QString T::* name)
{
    return runOnPool([=, records = std::move(records), known = std::move(known)] {
        QHash<Key, qsizetype> places;
        for (qsizetype i = 0; i < known.size(); ++i)
            places.insert(known[i].*key, i);
        QHash<Key, const T*> last;
        for (const T& record : records)
            last.insert(record.*key, &record);
        Sorted<T> sorted;
        for (const T& record : records) {
            // Of records with one key the last is stored. Without a key each gets its own.
            if (last[record.*key] != &record && !(record.*key).isEmpty())
                continue;
            const qsizetype place = places.value(record.*key, -1);
            if (place < 0) {
                sorted.free.append(record);
                continue;
            }
            const Change change = changeOf(contentOf(known[place].toJson()), contentOf(record.toJson()));
            if (change == Change::leftOut) {
                ++sorted.leftOut;
            } else if (change == Change::none || (change == Change::rules && use == ListUse::refresh)) {
                sorted.free.append(record);
                sorted.freeOff += isOff(known[place]);
            } else {
                sorted.waiting.append(record);
                sorted.waitingOff += isOff(known[place]);
                sorted.waitingNames.append(known[place].*name);
                sorted.hasSecrets |= change == Change::secrets;
            }
        }
        return sorted;
    });
}

// Thousands take longer to free than a frame.
template <typename T> std::shared_ptr<const QList<T>> freedOnPool(QList<T> list)
{
    return {new const QList<T>(std::move(list)),
        [](const QList<T>* list) { QThreadPool::globalInstance()->start([list] { delete list; }); }};
}

// `write` stores records in place of those with their keys.
template <typename T>
Task<JsonImport> storeSorted(ImportType type, Sorted<T> sorted, QStringList failures, Task<> (*write)(QList<T> records))
{
    const auto free = freedOnPool(std::move(sorted.free)), waiting = freedOnPool(std::move(sorted.waiting));
    if (!free->isEmpty())
        co_await write(*free);
    JsonImport import {type, free->size() + sorted.leftOut, failures, {}, sorted.freeOff};
    if (!waiting->isEmpty())
        import.replacements.append(
            {type, sorted.waitingNames, sorted.hasSecrets, [=] { return write(*waiting); }, {}, sorted.waitingOff});
    co_return JsonImport(import);
}

// Imported rules change no text before the user has seen them.
Task<JsonImport> importReplaceRules(Entries list, ListUse)
{
    const auto rules = co_await readEach<ReplaceRule>(std::move(list), [](const Json& entry) {
        ReplaceRule rule = ReplaceRule::fromJson(entry);
        require(rule.pattern, "pattern");
        // Older lists know no rules for titles, and don't say that theirs work on texts.
        if (!rule.scopeTitle && at(entry, "scopeContent").is_null())
            rule.scopeContent = true;
        rule.isEnabled = false;
        return rule;
    });
    co_await Dbm::replaceRule().upsertAll(rules.list);
    co_return stored(ImportType::rule, rules);
}

// Throws for a source that lacks rules: it would replace a good one.
BookSourceFields sourceOf(const Json& entry)
{
    std::optional<QString> stoppedAt;
    BookSourceFields source = BookSourceFields::fromJson(entry, &stoppedAt);
    if (stoppedAt && *stoppedAt != u"variableComment")
        throw ImportError("import_failure_field", {{u"name"_qs, *stoppedAt}});
    // The address as it is stored.
    source.bookSourceUrl = StringExt::uriRemoveTrailingSlash(source.bookSourceUrl);
    require(source.bookSourceUrl, "bookSourceUrl");
    return source;
}

Task<QList<BookSourceFields>> knownOf(QList<BookSourceFields> sources)
{
    QStringList urls;
    for (const BookSourceFields& source : std::as_const(sources))
        urls.append(source.bookSourceUrl);
    return Dbm::bookSource().getAllOf(urls);
}

Task<JsonImport> storeSources(QList<BookSourceFields> sources, QStringList failures, ListUse use)
{
    auto known = co_await knownOf(sources);
    auto sorted = co_await sortOut(
        std::move(sources), std::move(known), use, &BookSourceFields::bookSourceUrl, &BookSourceFields::bookSourceName);
    co_return co_await storeSorted<BookSourceFields>(ImportType::source, std::move(sorted), failures,
        [](QList<BookSourceFields> sources) { return Dbm::bookSource().mergeAll(sources); });
}

Task<JsonImport> importBookSources(Entries list, ListUse use)
{
    // The same for all that don't say it: they are listed by it, and would lose the order of their file.
    const qint64 now = QDateTime::currentMSecsSinceEpoch();
    auto sources = co_await readEach<BookSourceFields>(std::move(list), [now](const Json& entry) {
        BookSourceFields source = sourceOf(entry);
        if (at(entry, "lastUpdateTime").is_null())
            source.lastUpdateTime = now;
        source.respondTime = source.weight = 0;
        return source;
    });
    if (use != ListUse::restore)
        co_return co_await storeSources(std::move(sources.list), sources.failures, use);
    const JsonImport import = stored(ImportType::source, sources);
    const auto records = freedOnPool(std::move(sources.list));
    co_await Dbm::bookSource().upsertAll(*records);
    co_return JsonImport(import);
}

// Who gets the texts, and the key if there is one.
QString serviceOf(const TtsVoice& voice) { return enumName(voice.api) + ' ' + hosts::hostOf(voice.url); }

// Ids often come from names: another service's voice of the same name gets an id of its own, the same each time.
Task<QList<TtsVoice>> apartFromOthers(QList<TtsVoice> voices)
{
    QStringList ids;
    for (const TtsVoice& voice : voices)
        ids.append(voice.id);
    QHash<QString, QString> services;
    for (const TtsVoice& voice : co_await Dbm::ttsVoice().getAllOf(ids))
        services.insert(voice.id, serviceOf(voice));
    for (TtsVoice& voice : voices) {
        if (const QString service = serviceOf(voice); services.value(voice.id, service) != service)
            voice.id = StringExt::md5Code(voice.id + service);
    }
    co_return QList<TtsVoice>(voices);
}

Task<JsonImport> importVoices(Entries list, ListUse use)
{
    const auto voices = co_await readEach<TtsVoice>(std::move(list), [](const Json& entry) {
        TtsVoice voice = TtsVoice::fromJson(entry);
        // Older lists hold HTTP voices without saying so.
        if (!voice.url.isEmpty() && voice.api == TtsApi::system)
            voice.api = TtsApi::http;
        return voice;
    });
    if (use == ListUse::restore) {
        co_await Dbm::ttsVoice().upsertAll(voices.list);
        co_return stored(ImportType::tts, voices);
    }
    const QList<TtsVoice> apart = co_await apartFromOthers(voices.list);
    QStringList ids;
    for (const TtsVoice& voice : apart)
        ids.append(voice.id);
    const auto known = co_await Dbm::ttsVoice().getAllOf(ids);
    auto sorted = co_await sortOut(apart, known, use, &TtsVoice::id, &TtsVoice::name);
    co_return co_await storeSorted<TtsVoice>(
        ImportType::tts, sorted, voices.failures, [](QList<TtsVoice> voices) { return Dbm::ttsVoice().mergeAll(voices); });
}

Task<JsonImport> importRoleRules(Entries list, ListUse use)
{
    const auto rules = co_await readEach<RoleRule>(std::move(list), RoleRule::fromJson);
    if (use == ListUse::restore) {
        co_await Dbm::roleRule().upsertAll(rules.list);
        co_return stored(ImportType::role, rules);
    }
    // They come only into an empty table, with the first look at the roles.
    co_await Dbm::roleRule().addDefaults();
    const auto known = co_await Dbm::roleRule().gets();
    const auto sorted = co_await sortOut(rules.list, known, use, &RoleRule::id, &RoleRule::name);
    co_return co_await storeSorted<RoleRule>(
        ImportType::role, sorted, rules.failures, [](QList<RoleRule> rules) { return Dbm::roleRule().mergeAll(rules); });
}

Task<JsonImport> importTocRules(Entries list, ListUse)
{
    const auto rules = co_await readEach<TxtTocRule>(std::move(list), [](const Json& entry) {
        TxtTocRule rule = TxtTocRule::fromJson(entry);
        require(rule.rule, "rule");
        rule.enable = 0;
        return rule;
    });
    co_await Dbm::txtTocRule().upsertAll(rules.list);
    co_return stored(ImportType::txtTocRule, rules);
}

Task<JsonImport> importFeedSources(Entries list, ListUse use)
{
    auto sources = co_await readEach<RssSourceFields>(std::move(list), [](const Json& entry) {
        const RssSourceFields source = RssSourceFields::fromJson(entry);
        require(source.sourceUrl, "sourceUrl");
        return source;
    });
    if (use == ListUse::restore) {
        co_await Dbm::rssSource().upsertAll(sources.list);
        co_return stored(ImportType::rssSource, sources);
    }
    QStringList urls;
    for (const RssSourceFields& source : std::as_const(sources.list))
        urls.append(source.sourceUrl);
    auto known = co_await Dbm::rssSource().getAllOf(urls);
    auto sorted = co_await sortOut(
        std::move(sources.list), std::move(known), use, &RssSourceFields::sourceUrl, &RssSourceFields::sourceName);
    co_return co_await storeSorted<RssSourceFields>(ImportType::rssSource, std::move(sorted), sources.failures,
        [](QList<RssSourceFields> sources) { return Dbm::rssSource().mergeAll(sources); });
}

Task<JsonImport> importGroups(Entries list, ListUse use)
{
    const auto groups = co_await readEach<BookGroupPtr>(std::move(list), BookGroup::fromJson);
    co_await (use == ListUse::restore ? Dbm::group().restoreAll(groups.list) : Dbm::group().addMissing(groups.list));
    co_return stored(ImportType::other, groups);
}

Task<JsonImport> importProviders(Entries list, ListUse use)
{
    const auto providers = co_await readEach<TtsProviderPtr>(std::move(list), TtsProvider::fromJson);
    co_await (
        use == ListUse::restore ? Dbm::ttsProvider().upsertAll(providers.list) : Dbm::ttsProvider().mergeAll(providers.list));
    co_return stored(ImportType::other, providers);
}

BookPtr bookOf(const Json& entry)
{
    const BookPtr book = Book::fromJson(entry);
    require(book->bookUrl, "bookUrl");
    // Lists of other programs don't know the shelf.
    if (at(entry, "shelf").is_null())
        book->shelf = true;
    return book;
}

// Each library numbers its groups itself.
Task<> findGroups(QList<BookPtr> books)
{
    QHash<QString, qint64> ids;
    for (const BookGroupPtr& group : co_await Dbm::group().gets())
        ids[group->groupName] = group->groupId;
    for (const BookPtr& book : books) {
        if (book->group > 0)
            book->group = ids.value(book->customTag);
    }
}

Task<JsonImport> importBooks(Entries list, ListUse use)
{
    const auto books = co_await readEach<BookPtr>(std::move(list), bookOf);
    if (use == ListUse::restore) {
        co_await Dbm::book().upsertAll(books.list);
    } else {
        co_await findGroups(books.list);
        co_await Dbm::book().mergeAll(books.list);
    }
    co_return stored(ImportType::book, books);
}

// A book that is known keeps its place and settings; one on the shelf stays as it is.
Task<> shelve(BookPtr book)
{
    const BookPtr known = co_await Dbm::book().get(book->bookUrl);
    if (!known || !known->shelf)
        co_await BookUtils::shift(known ? known : book, true);
}

// An entry of a shared list. Its book or its source may be missing.
struct ListedBook {
    BookPtr book;
    std::optional<BookSourceFields> source;
    // Why the book comes without its source.
    QString failure;
};

ListedBook listedBookOf(const Json& entry)
{
    ListedBook listed;
    Json source = at(entry, "source");
    if (at(entry, "book").is_object()) {
        listed.book = bookOf(at(entry, "book"));
        if (const QString& own = listed.book->bookSource; source.is_null() && !own.isEmpty())
            source = parseJson(own).value_or(Json(own));
    }
    if (source.is_null())
        return listed;
    try {
        listed.source = sourceOf(source);
        // Without a time, nobody knows whether the source is newer than another.
        if (at(source, "lastUpdateTime").is_null())
            listed.source->lastUpdateTime = 0;
    } catch (...) {
        if (!listed.book)
            throw;
        listed.failure = Trans::tr("import_type_source") + u' ' + failure(Json {{"name", listed.book->name}}, 0);
    }
    return listed;
}

// Whoever takes over a book has no older rules in mind for the sites that he reads already.
Task<QList<BookSourceFields>> withoutOlderOnes(QList<BookSourceFields> sources)
{
    QHash<QString, qint64> times;
    for (const BookSourceFields& known : co_await knownOf(sources))
        times.insert(known.bookSourceUrl, known.lastUpdateTime);
    sources.removeIf(
        [&](const BookSourceFields& source) { return source.lastUpdateTime <= times.value(source.bookSourceUrl, -1); });
    co_return QList<BookSourceFields>(sources);
}

Task<JsonImport> importBookList(Entries list, ListUse use)
{
    const Entries entries(list, &at(list->front(), "bookList"));
    const auto listed = co_await readEach<ListedBook>(entries, listedBookOf);
    QList<BookPtr> books;
    QList<BookSourceFields> sources, sourcesOfBooks;
    QStringList failures = listed.failures;
    for (const ListedBook& each : listed.list) {
        if (each.book)
            books.append(each.book);
        if (each.source)
            (each.book ? sourcesOfBooks : sources).append(*each.source);
        if (!each.failure.isEmpty())
            failures.append(each.failure);
    }
    const QList<BookSourceFields> newer = co_await withoutOlderOnes(sourcesOfBooks);
    QSet<QString> renewed;
    for (const BookSourceFields& source : newer)
        renewed.insert(source.bookSourceUrl);
    for (const ListedBook& each : listed.list) {
        // The user's own rules for the site are newer, also for this book. They are found by its origin.
        const bool isOwn = each.book && each.source && !renewed.contains(each.source->bookSourceUrl);
        if (isOwn && StringExt::uriRemoveTrailingSlash(each.book->origin) == each.source->bookSourceUrl)
            each.book->bookSource.clear();
    }
    co_await findGroups(books);
    // What comes last stands first on the shelf.
    for (auto book = books.crbegin(); book != books.crend(); ++book)
        co_await shelve(*book);
    const bool hasOnlySources = books.isEmpty() && !sources.isEmpty();
    sources += newer;
    JsonImport import = co_await storeSources(std::move(sources), failures, use);
    if (!hasOnlySources) {
        import.type = ImportType::bookList;
        import.count = books.size();
        import.off = 0;
    }
    co_return JsonImport(import);
}

struct Importer {
    std::vector<const char*> keys;
    Task<JsonImport> (*run)(Entries list, ListUse use);
};

Task<JsonImport> import(QString text, ListUse use)
{
    // The first that fits decides: later ones share some of its keys.
    static const Importer importers[] = {
        {{"pattern", "replacement"}, importReplaceRules},
        {{"bookSourceUrl", "bookSourceName"}, importBookSources},
        {{"name", "url"}, importVoices},
        {{"name", "regex", "activate"}, importRoleRules},
        {{"name", "rule"}, importTocRules},
        {{"sourceName", "sourceUrl"}, importFeedSources},
        {{"bookList"}, importBookList},
        {{"groupId", "groupName"}, importGroups},
        {{"api", "apiKey", "region"}, importProviders},
        {{"bookUrl", "tocUrl", "author"}, importBooks},
    };
    Entries list = co_await runOnPool([text] { return std::make_shared<const Json>(ListExt::formAny(text)); });
    for (const Importer& importer : importers) {
        if (ListExt::hasFields(*list, importer.keys))
            co_return co_await importer.run(std::move(list), use);
    }
    co_return JsonImport();
}

}

Task<JsonImport> importJson(QString text, bool isRestore)
{
    return import(text, isRestore ? ListUse::restore : ListUse::refresh);
}

Task<JsonImport> addFromJson(QString text) { return import(text, ListUse::add); }

}
