#include "books/json_import.h"

#include "base/list_ext.h"
#include "base/string_ext.h"
#include "books/book_utils.h"
#include "model/role_rule.h"
#include "model/rss_source.h"
#include "model/tts_provider.h"
#include "model/tts_voice.h"
#include "model/txt_toc_rule.h"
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

// How a list names an entry that can't be stored.
QString nameOf(const Json& entry, qsizetype place)
{
    for (const char* key : {"name", "bookSourceName", "sourceName", "groupName", "bookSourceUrl", "sourceUrl", "url"}) {
        if (const auto name = textOf(at(entry, key)); name && !name->isEmpty())
            return *name;
    }
    return '#' + QString::number(place + 1);
}

// Call it inside a catch block.
QString failure(const Json& entry, qsizetype place)
{
    const QString name = nameOf(entry, place);
    qWarning().noquote() << "--> import error:" << name + ':' << currentErrorText();
    return name;
}

// An entry without it would be of no use, or take the place of another.
void require(const QString& value, const char* key)
{
    if (value.isEmpty())
        throw Error(u"no "_qs + QLatin1StringView(key));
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
        for (const Json& entry : *list) {
            const qsizetype place = &entry - &list->front();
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
Task<JsonImport> importReplaceRules(Entries list)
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
        throw Error(u"wrong value of "_qs + *stoppedAt);
    // As it is stored.
    require(StringExt::uriRemoveTrailingSlash(source.bookSourceUrl), "bookSourceUrl");
    return source;
}

Task<JsonImport> importBookSources(Entries list)
{
    const auto sources = co_await readEach<BookSourceFields>(std::move(list), [](const Json& entry) {
        BookSourceFields source = sourceOf(entry);
        source.respondTime = source.weight = 0;
        return source;
    });
    co_await Dbm::bookSource().upsertAll(sources.list);
    co_return stored(ImportType::source, sources);
}

Task<JsonImport> importVoices(Entries list)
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

Task<JsonImport> importRoleRules(Entries list)
{
    const auto rules = co_await readEach<RoleRule>(std::move(list), RoleRule::fromJson);
    co_await Dbm::roleRule().upsertAll(rules.list);
    co_return stored(ImportType::role, rules);
}

Task<JsonImport> importTocRules(Entries list)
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

Task<JsonImport> importFeedSources(Entries list)
{
    const auto sources = co_await readEach<RssSourceFields>(std::move(list), [](const Json& entry) {
        const RssSourceFields source = RssSourceFields::fromJson(entry);
        require(source.sourceUrl, "sourceUrl");
        return source;
    });
    co_await Dbm::rssSource().upsertAll(sources.list);
    co_return stored(ImportType::rssSource, sources);
}

Task<JsonImport> importGroups(Entries list)
{
    const auto groups = co_await readEach<BookGroupPtr>(std::move(list), BookGroup::fromJson);
    co_await Dbm::group().upsertAll(groups.list);
    co_return stored(ImportType::other, groups);
}

Task<JsonImport> importProviders(Entries list)
{
    const auto providers = co_await readEach<TtsProviderPtr>(std::move(list), TtsProvider::fromJson);
    co_await Dbm::ttsProvider().upsertAll(providers.list);
    co_return stored(ImportType::other, providers);
}

BookPtr bookOf(const Json& entry)
{
    const BookPtr book = Book::fromJson(entry);
    require(book->bookUrl, "bookUrl");
    return book;
}

Task<JsonImport> importBooks(Entries list)
{
    const auto books = co_await readEach<BookPtr>(std::move(list), bookOf);
    co_await Dbm::book().upsertAll(books.list);
    co_return stored(ImportType::book, books);
}

// A book that is known keeps its place and settings; one on the shelf stays as it is.
Task<> shelve(BookPtr book)
{
    const BookPtr known = co_await Dbm::book().get(book->bookUrl);
    if (!known || !known->shelf)
        co_await BookUtils::shift(known ? known : book, true);
}

Task<JsonImport> importBookList(Entries list)
{
    JsonImport result {ImportType::bookList};
    qsizetype place = 0;
    for (const Json& entry : at(list->front(), "bookList")) {
        ++place;
        if (!entry.is_object())
            continue;
        try {
            Json source = at(entry, "source");
            if (at(entry, "book").is_object()) {
                const BookPtr book = bookOf(at(entry, "book"));
                if (source.is_null() && !book->bookSource.isEmpty())
                    source = Json(book->bookSource);
                co_await shelve(book);
                ++result.count;
            }
            if (!source.is_null())
                co_await Dbm::bookSource().upsertAll({sourceOf(source)});
        } catch (...) {
            result.failures.append(failure(at(entry, "book"), place - 1));
        }
    }
    co_return JsonImport(result);
}

struct Importer {
    std::vector<const char*> keys;
    Task<JsonImport> (*run)(Entries list);
};

}

Task<JsonImport> importJson(QString text)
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
            co_return co_await importer.run(std::move(list));
    }
    co_return JsonImport();
}

}
