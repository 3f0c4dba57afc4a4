/*
 * Reads, updates and writes book sources, and builds their entry for discovery. One list of
 * fields, eachField, serves all three directions: a visitor decides whether a field is read
 * leniently, read strictly or written. JSON in the V2 form takes another path and doesn't pass
 * through the visitors. Reading doesn't throw on a bad field but stops there, keeps what it has
 * and can report the key.
 */
#include "model/book_source.h"

#include "base/task.h"
#include "model/book_source_explore.h"
#include "model/discovery.h"
#include "model/legacy_book_source.h"
#include "model/record_reader.h"
#include "script/js_engine.h"

#include <QDebug>

namespace reader {

namespace {

// Stands for a text that also takes values of other kinds.
struct AnyKind { };
// Stands for a whole number that must not be anything else.
struct Strict { };

// Hands every stored field with its key to the visitor, in the order of the JSON form.
template <typename Fields, typename Visitor> void eachField(Fields& source, Visitor& visit)
{
    // The order decides what survives a failed read: fields before the bad one are set, those
    // after it are not. A new field needs a line here to be read, updated and written.
    visit("bookSourceComment", source.bookSourceComment);
    visit("bookSourceGroup", source.bookSourceGroup);
    visit("bookSourceName", source.bookSourceName);
    visit("bookSourceType", source.bookSourceType);
    visit("bookSourceUrl", source.bookSourceUrl);
    visit("bookUrlPattern", source.bookUrlPattern);
    visit("concurrentRate", source.concurrentRate, AnyKind());
    visit("coverDecodeJs", source.coverDecodeJs);
    visit("customOrder", source.customOrder);
    visit("enabled", source.enabled);
    visit("enabledCookieJar", source.enabledCookieJar);
    visit("enabledExplore", source.enabledExplore);
    visit("exploreUrl", source.exploreUrl);
    visit("exploreScreen", source.exploreScreen);
    visit("header", source.header, AnyKind());
    visit("lastUpdateTime", source.lastUpdateTime);
    visit("loginCheckJs", source.loginCheckJs);
    visit("loginUi", source.loginUi);
    visit("loginUrl", source.loginUrl);
    visit("respondTime", source.respondTime, Strict());
    visit("ruleBookInfo", source.ruleBookInfo);
    visit("ruleContent", source.ruleContent);
    visit("ruleExplore", source.ruleExplore);
    visit("ruleReview", source.ruleReview);
    visit("ruleSearch", source.ruleSearch);
    visit("ruleToc", source.ruleToc);
    visit("searchUrl", source.searchUrl);
    visit("variableComment", source.variableComment);
    visit("weight", source.weight);
}

// Reads a source from outside.
struct Reader {
    // Kept in the visitor, so that the key reached can still be asked for after a throw.
    RecordReader in;
    void operator()(const char* key, QString& field) { in.text(key, field); }
    void operator()(const char* key, QString& field, AnyKind) { in.anyText(key, field); }
    void operator()(const char* key, qint64& field) { in.integer(key, field); }
    void operator()(const char* key, qint64& field, Strict) { in.strictInteger(key, field); }
    void operator()(const char* key, bool& field) { in.flag(key, field); }
    // Chosen for what is neither text, number nor flag: the groups of rules, which read
    // themselves.
    template <typename Group> void operator()(const char* key, Group& group) { group = Group::fromJson(in.value(key)); }
};

// Reads changes to a source: stricter, since its sender knows the record.
struct Updater : Reader {
    using Reader::operator();
    // The using line above brings in the other overloads, which these two would otherwise hide;
    // with the same parameters, these replace the lenient ones.
    void operator()(const char* key, QString& field, AnyKind) { in.text(key, field); }
    void operator()(const char* key, bool& field) { in.strictFlag(key, field); }
};

struct Writer {
    Json json = Json::object();
    // The trailing pack swallows the AnyKind and Strict marks, which make no difference in
    // writing.
    template <typename Field> void operator()(const char* key, const Field& field, auto...)
    {
        if constexpr (requires { field.toJson(); })
            json[key] = field.toJson();
        else
            json[key] = field;
    }
};

}

BookSourceFields BookSourceFields::fromJson(const Json& json, std::optional<QString>* stoppedAt)
{
    if (json.is_string()) {
        const Json decoded = tryJsonDecode(*textOf(json));
        // A text within the text is no source.
        return fromJson(decoded.is_string() ? Json() : decoded, stoppedAt);
    }

    BookSourceFields source;
    std::optional<QString> stop;
    if (!json.is_object()) {
        // The first key in eachField: nothing at all was read.
        stop = QStringLiteral("bookSourceComment");
    } else if (isV2Json(json)) {
        stop = fromV2Json(json, source);
    } else {
        // Declared outside the try because the handler asks it for the key.
        Reader reader {RecordReader(json)};
        try {
            eachField(source, reader);
        } catch (...) {
            qWarning().noquote() << "BookSource.fromJson:" << currentErrorText();
            stop = reader.in.key();
        }
    }
    if (stoppedAt)
        *stoppedAt = stop;
    return source;
}

// Changes the source in place. When a field fails, those before it already have their new values
// and are not rolled back; anything but an object changes nothing.
void BookSourceFields::updateFromJson(const Json& json)
{
    if (!json.is_object())
        return;
    if (isV2Json(json)) {
        fromV2Json(json, *this);
        return;
    }
    try {
        Updater updater {{RecordReader(json)}};
        eachField(*this, updater);
    } catch (...) {
        qWarning().noquote() << "BookSource.updateFromJson:" << currentErrorText();
    }
}

Json BookSourceFields::toJson() const
{
    Writer writer;
    eachField(*this, writer);
    return std::move(writer.json);
}

BookSourcePtr BookSource::fromJson(const Json& json, std::optional<QString>* stoppedAt)
{
    return std::make_shared<BookSource>(BookSourceFields::fromJson(json, stoppedAt));
}

// Null means that the text holds no source, as with an ordinary introduction. A partly read one
// still counts if its address was reached: a stop at header gives a source, a stop at
// bookSourceName gives null.
BookSourcePtr BookSource::fromString(const QString& text)
{
    const auto json = parseJson(text);
    if (!json || !json->is_object())
        return nullptr;
    // Books bring it along, and it is read for a view: what stands in place of JSON isn't run.
    const JsLiteralLimit noScripts(std::chrono::milliseconds(0));
    auto source = fromJson(*json);
    return source->bookSourceUrl.isEmpty() ? nullptr : source;
}

BookSourcePtr BookSource::copyWith() const { return std::make_shared<BookSource>(BookSourceFields(*this)); }

// The script sees the source as JSON made for this call, so what it assigns there doesn't reach
// the fields.
Json BookSource::evalJS(const QString& code) { return engine().eval(code, {{"source", toJson()}, {"baseUrl", bookSourceUrl}}); }

Discovery BookSource::discovery()
{
    // Built on the first call and then reused: a name or enabledExplore changed later doesn't show
    // while m_discovery is set.
    if (!m_discovery) {
        Discovery entry;
        entry.name = bookSourceName;
        entry.url = bookSourceUrl;
        entry.group = bookSourceGroup;
        entry.enabled = enabledExplore;
        entry.children = BookSourceExplore::getDiscoveryChildren(*this);
        m_discovery = std::make_shared<const Discovery>(std::move(entry));
    }
    // Kept without its source: the two would hold each other for ever.
    Discovery entry = *m_discovery;
    // Set only in the caller's copy, which thus keeps the source alive. Null when no shared
    // pointer owns this source, where shared_from_this would throw.
    entry.source = weak_from_this().lock();
    return entry;
}

}
