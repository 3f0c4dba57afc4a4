/*
 * Reads and writes the rule groups of a book source, driven by tables that pair each JSON key with
 * a member. `read` takes an object or a text that holds one and fills a group by its table.
 * `write` builds a JSON value and `writeText` goes straight to text, both from the same table. The
 * methods at the end just join each group to its table.
 */
#include "model/rule_groups.h"

#include "model/rule_keys.h"
#include "script/js_engine.h"

#include <algorithm>
#include <cstring>

namespace reader {

namespace {

// A rule that is missing from its group's table is neither read nor written. The order of the rows
// is the order of the keys in `writeText`.
constexpr RuleKey<RuleSearch> kSearch[] = {
    {"author", &RuleSearch::author},
    {"bookList", &RuleSearch::bookList},
    {"bookUrl", &RuleSearch::bookUrl},
    {"coverUrl", &RuleSearch::coverUrl},
    {"intro", &RuleSearch::intro},
    {"kind", &RuleSearch::kind},
    {"lastChapter", &RuleSearch::lastChapter},
    {"name", &RuleSearch::name},
    {"wordCount", &RuleSearch::wordCount},
};

constexpr RuleKey<RuleBookInfo> kBookInfo[] = {
    {"init", &RuleBookInfo::init},
    {"author", &RuleBookInfo::author},
    {"coverUrl", &RuleBookInfo::coverUrl},
    {"intro", &RuleBookInfo::intro},
    {"kind", &RuleBookInfo::kind},
    {"lastChapter", &RuleBookInfo::lastChapter},
    {"name", &RuleBookInfo::name},
    {"canReName", &RuleBookInfo::canReName, true},
    {"tocUrl", &RuleBookInfo::tocUrl},
    {"wordCount", &RuleBookInfo::wordCount},
    {"ttsDice", &RuleBookInfo::ttsDice},
};

constexpr RuleKey<RuleToc> kToc[] = {
    {"chapterList", &RuleToc::chapterList},
    {"chapterName", &RuleToc::chapterName},
    {"chapterUrl", &RuleToc::chapterUrl},
    {"isVip", &RuleToc::isVip},
    {"isVolume", &RuleToc::isVolume},
    {"nextTocUrl", &RuleToc::nextTocUrl},
    {"updateTime", &RuleToc::updateTime},
};

constexpr RuleKey<RuleContent> kContent[] = {
    {"content", &RuleContent::content},
    {"nextContentUrl", &RuleContent::nextContentUrl},
    {"imageStyle", &RuleContent::imageStyle},
    {"webJs", &RuleContent::webJs},
    {"sourceRegex", &RuleContent::sourceRegex},
    {"replaceRegex", &RuleContent::replaceRegex},
};

constexpr RuleKey<RuleReview> kReview[] = {{"review", &RuleReview::review}};

template <typename Group, std::size_t N> Group readObject(const Json& json, const RuleKey<Group> (&keys)[N])
{
    RecordReader in(json);
    // Null, a list or a number gives an empty group instead of an error.
    return json.is_object() ? readRules(in, keys) : Group();
}

template <typename Group, std::size_t N> Group read(const Json& json, const RuleKey<Group> (&keys)[N])
{
    // A text is decoded once. If it holds another text instead of an object, the group stays
    // empty.
    if (!json.is_string())
        return readObject(json, keys);
    // Exported tables hold empty texts; decoding one costs a script engine.
    const QString text = *textOf(json);
    return text.isEmpty() ? Group() : readObject(tryJsonDecode(text), keys);
}

template <typename Group, std::size_t N> Json write(const Group& group, const RuleKey<Group> (&keys)[N])
{
    Json json = Json::object();
    for (const auto& key : keys)
        json[key.key] = group.*key.rule;
    return json;
}

// Expects a quote, a backslash or a character below the space, which is what `appendQuoted` hands
// over. The low byte used for the search is then the whole character.
void appendEscaped(QString& json, QChar c)
{
    static constexpr char controls[] = "\b\t\n\f\r";
    static constexpr char letters[] = "btnfr";
    json += '\\';
    if (c == '"' || c == '\\')
        json += c;
    else if (const char* control = std::strchr(controls, c.cell()); control && *control)
        json += letters[control - controls];
    else
        json += u"u%1"_qs.arg(c.unicode(), 4, 16, QLatin1Char('0'));
}

void appendQuoted(QString& json, QStringView text)
{
    // Characters beyond ASCII count as plain and are copied as they are.
    const auto isPlain = [](QChar c) { return c >= ' ' && c != '"' && c != '\\'; };
    json += '"';
    while (!text.isEmpty()) {
        const auto special = std::ranges::find_if_not(text, isPlain);
        // Runs of plain characters are copied whole. For a"b the first round copies a, escapes the
        // quote and goes on with b.
        const qsizetype plain = special - text.begin();
        json += text.first(plain);
        if (special != text.end())
            appendEscaped(json, *special);
        // Skips the special character as well. When the run reached the end there is none, and
        // `min` keeps the cut within the text: for b that is 1, not 2.
        text = text.sliced(std::min(plain + 1, text.size()));
    }
    json += '"';
}

// Without the tree that `write` builds: that would take most of the time in which thousands of sources are stored.
template <typename Group, std::size_t N> QString writeText(const Group& group, const RuleKey<Group> (&keys)[N])
{
    QString json;
    for (const auto& key : keys) {
        // The opening brace comes with the first key. A table has at least one row, so it can't be
        // left out.
        json += json.isEmpty() ? '{' : ',';
        appendQuoted(json, QString::fromLatin1(key.key));
        json += ':';
        // Rules are texts throughout, so each value is quoted: a review rule of "a" gives
        // {"review":"a"}.
        appendQuoted(json, group.*key.rule);
    }
    return json + '}';
}

}

RuleSearch RuleSearch::fromJson(const Json& json) { return read(json, kSearch); }
Json RuleSearch::toJson() const { return write(*this, kSearch); }
QString RuleSearch::toString() const { return writeText(*this, kSearch); }

RuleBookInfo RuleBookInfo::fromJson(const Json& json) { return read(json, kBookInfo); }
Json RuleBookInfo::toJson() const { return write(*this, kBookInfo); }
QString RuleBookInfo::toString() const { return writeText(*this, kBookInfo); }

RuleToc RuleToc::fromJson(const Json& json) { return read(json, kToc); }
Json RuleToc::toJson() const { return write(*this, kToc); }
QString RuleToc::toString() const { return writeText(*this, kToc); }

RuleContent RuleContent::fromJson(const Json& json) { return read(json, kContent); }
Json RuleContent::toJson() const { return write(*this, kContent); }
QString RuleContent::toString() const { return writeText(*this, kContent); }

RuleReview RuleReview::fromJson(const Json& json) { return read(json, kReview); }
Json RuleReview::toJson() const { return write(*this, kReview); }
QString RuleReview::toString() const { return writeText(*this, kReview); }

}
