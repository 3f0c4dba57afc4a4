#include "books/json_import.h"

#include "base/list_ext.h"
#include "base/string_ext.h"
#include "books/book_utils.h"
#include "books/import_error.h"
#include "model/role_rule.h"
#include "model/rss_source.h"
#include "model/tts_provider.h"
#include "model/tts_voice.h"
#include "model/txt_toc_rule.h"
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

namespace {

// Handed on, never copied: copying or freeing thousands of entries would hold the interface thread.
using Entries = std::shared_ptr<const Json>;

// For the scripts of a whole file: what stands in place of JSON may be any script.
constexpr auto kScriptTime = std::chrono::seconds(5);

// How a list names an entry that can't be stored.
QString nameOf(const Json& entry, qsizetype place)
{
    for (const char* key : {"name", "bookSourceName", "sourceName", "groupName", "bookSourceUrl", "sourceUrl", "url"}) {
        if (const auto name = textOf(at(entry, key)); name && !name->isEmpty())
            return *name;
    }
    for (const char* key : {"book", "source"}) {
        if (at(entry, key).is_object())
            return nameOf(at(entry, key), place);
    }
    return '#' + QString::number(place + 1);
}

// Call it inside a catch block.
QString failure(const Json& entry, qsizetype place)
{
    const QString name = nameOf(entry, place);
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
    return {type, records.list.size(), records.failures};
}

// Imported rules change no text before the user has seen them.
Task<JsonImport> importReplaceRules(Entries list, bool)
{
    const auto rules = co_await readEach<ReplaceRule>(std::move(list), [](const Json& entry) {
        ReplaceRule rule = ReplaceRule::fromJson(entry);
        require(rule.pattern, "pattern");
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
    // As it is stored.
    require(StringExt::uriRemoveTrailingSlash(source.bookSourceUrl), "bookSourceUrl");
    return source;
}

Task<JsonImport> importBookSources(Entries list, bool isRestore)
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
    co_await (isRestore ? Dbm::bookSource().upsertAll(sources.list) : Dbm::bookSource().mergeAll(sources.list));
    const JsonImport result = stored(ImportType::source, sources);
    // Thousands take longer to free than a frame.
    QThreadPool::globalInstance()->start([list = std::move(sources.list)] { });
    co_return result;
}

Task<JsonImport> importVoices(Entries list, bool)
{
    const auto voices = co_await readEach<TtsVoice>(std::move(list), [](const Json& entry) {
        TtsVoice voice = TtsVoice::fromJson(entry);
        // Older lists hold HTTP voices without saying so.
        if (!voice.url.isEmpty() && voice.api == TtsApi::system)
            voice.api = TtsApi::http;
        return voice;
    });
    co_await Dbm::ttsVoice().upsertAll(voices.list);
    co_return stored(ImportType::tts, voices);
}

Task<JsonImport> importRoleRules(Entries list, bool isRestore)
{
    const auto rules = co_await readEach<RoleRule>(std::move(list), RoleRule::fromJson);
    co_await (isRestore ? Dbm::roleRule().upsertAll(rules.list) : Dbm::roleRule().mergeAll(rules.list));
    co_return stored(ImportType::role, rules);
}

Task<JsonImport> importTocRules(Entries list, bool)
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

Task<JsonImport> importFeedSources(Entries list, bool isRestore)
{
    const auto sources = co_await readEach<RssSourceFields>(std::move(list), [](const Json& entry) {
        const RssSourceFields source = RssSourceFields::fromJson(entry);
        require(source.sourceUrl, "sourceUrl");
        return source;
    });
    co_await (isRestore ? Dbm::rssSource().upsertAll(sources.list) : Dbm::rssSource().mergeAll(sources.list));
    co_return stored(ImportType::rssSource, sources);
}

Task<JsonImport> importGroups(Entries list, bool isRestore)
{
    const auto groups = co_await readEach<BookGroupPtr>(std::move(list), BookGroup::fromJson);
    co_await (isRestore ? Dbm::group().upsertAll(groups.list) : Dbm::group().addMissing(groups.list));
    co_return stored(ImportType::other, groups);
}

Task<JsonImport> importProviders(Entries list, bool isRestore)
{
    const auto providers = co_await readEach<TtsProviderPtr>(std::move(list), TtsProvider::fromJson);
    co_await (isRestore ? Dbm::ttsProvider().upsertAll(providers.list) : Dbm::ttsProvider().mergeAll(providers.list));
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

Task<JsonImport> importBooks(Entries list, bool isRestore)
{
    const auto books = co_await readEach<BookPtr>(std::move(list), bookOf);
    if (isRestore) {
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

// Either may be missing.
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
        if (source.is_null() && !listed.book->bookSource.isEmpty())
            source = Json(listed.book->bookSource);
    }
    if (source.is_null())
        return listed;
    try {
        listed.source = sourceOf(source);
    } catch (...) {
        if (!listed.book)
            throw;
        listed.failure = Trans::tr("import_type_source") + u' ' + failure(Json {{"name", listed.book->name}}, 0);
    }
    return listed;
}

Task<JsonImport> importBookList(Entries list, bool)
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
    co_await findGroups(books);
    for (const BookPtr& book : std::as_const(books))
        co_await shelve(book);
    // Whoever takes over a book has no other rules in mind for the sites that he reads already.
    co_await Dbm::bookSource().addMissing(sourcesOfBooks);
    co_await Dbm::bookSource().mergeAll(sources);
    // Some hold only sources.
    co_return books.isEmpty() && !sources.isEmpty() ? JsonImport {ImportType::source, sources.size(), failures}
                                                    : JsonImport {ImportType::bookList, books.size(), failures};
}

struct Importer {
    std::vector<const char*> keys;
    Task<JsonImport> (*run)(Entries list, bool isRestore);
};

}

Task<JsonImport> importJson(QString text, bool isRestore)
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
            co_return co_await importer.run(std::move(list), isRestore);
    }
    co_return JsonImport();
}

}
