/*
 * Turns a rule's address into the parts of a request while the object is constructed. The text
 * runs through its scripts, its {{ }} places and its page lists, is made absolute and is split
 * from the JSON options behind it, whose own script runs last. Each stage reads what the former
 * left in ruleUrl, url and baseUrl, so their order is fixed. A keyword or words to speak mostly
 * travel as marks of m_given until their place is known, since an address, JSON, XML and a form
 * each need another encoding. m_isMade and isLink record on the way whether later scripts may
 * still run in the source's engine.
 */
#include "rules/analyze_url.h"

#include "base/charset.h"
#include "base/fault_notes.h"
#include "base/network_utils.h"
#include "base/rule_text.h"
#include "base/string_ext.h"
#include "rules/own_text.h"
#include "rules/rule_analyzer.h"
#include "rules/rule_limits.h"
#include "rules/source_js_engine.h"
#include "script/js_engine.h"

#include <QElapsedTimer>

namespace reader {

namespace {

// Where the options of a rule's address begin.
const Regex& paramPattern()
{
    // The lookahead keeps the brace out of the match, so the text behind the match is whole JSON:
    // in "/s , {"method":"POST"}" the address is "/s" and the options begin at "{".
    static const Regex pattern(u"\\s*,\\s*(?=\\{)"_qs);
    return pattern;
}

// A list of pages, as in <,/page_{{page}}>.
const Regex& pagePattern()
{
    static const Regex pattern(u"<(.*?)>"_qs);
    return pattern;
}

// Without these signs a text opens neither options nor a script within them.
const Regex& openingSigns()
{
    static const Regex pattern(u"[{\"'`/\\\\]"_qs);
    return pattern;
}

// Speech engines read "50%" as it is said.
QString speakable(const QString& text)
{
    // "50%" becomes "百分之50", and a "%" without a number before it becomes a blank. Scripts thus
    // get words without any "%", which lets isEncoded() take a "%" in their result as the sign
    // that a script has encoded them.
    static const Regex percent(u"(\\d+(.\\d+)?)%"_qs);
    return percent.replace(text, [](const Regex::Match& match) { return u"百分之"_qs + match.text(1); }).replace(u'%', u' ');
}

// Sources share their options with other programs: a value of a wrong kind is an error there too.
template <typename T> std::optional<T> option(const Json& options, const char* key)
{
    // A null counts as an option that isn't given. Nothing is converted: "retry": "3" throws,
    // because a text is no integer.
    const Json& value = at(options, key);
    if (value.is_null())
        return {};
    bool fits = false;
    if constexpr (std::is_same_v<T, QString>)
        fits = value.is_string();
    else if constexpr (std::is_same_v<T, bool>)
        fits = value.is_boolean();
    else
        fits = value.is_number_integer();
    if (!fits)
        throw Error(QStringLiteral("the option \"%1\" has a wrong kind").arg(QString::fromLatin1(key)));
    return value.get<T>();
}

TextMap without(const TextMap& map, const QString& key)
{
    TextMap rest;
    for (const auto& [name, value] : map) {
        if (name != key)
            rest[name] = value;
    }
    return rest;
}

// Gives a blank as "%20" and "/" as "%2F", so that a value stays within one segment of a path. It
// uses UTF-8 whatever the charset option says.
QString percentEncoded(const QString& text) { return QString::fromLatin1(text.toUtf8().toPercentEncoding()); }

// The value as it stands in a query or form.
QString encodedValue(const QString& value, const std::optional<QString>& charset)
{
    // Without a charset the value stays plain, and encodeFields() encodes it when the request is
    // built. Encoding it here as well would do so twice.
    if (!charset || charset->isEmpty())
        return value;
    if (*charset == u"escape")
        return StringExtensions::escape(value);
    // A real plus sign has become "%2B" before blanks turn into "+", so the two stay distinct:
    // "1+1 x" gives "1%2B1+x".
    return QString::fromLatin1(charset::encode(value, charset->toLower()).toPercentEncoding().replace("%20", "+"));
}

}

QString toString(RequestMethod method)
{
    return method == RequestMethod::post ? QStringLiteral("RequestMethod.post") : QStringLiteral("RequestMethod.get");
}

// Does all the analysis, so the fields are complete when it returns. Headers are laid over each
// other by name: those of the arguments first, then the source's, then those of the address's
// options. Headers, cookie setting and cancel token must be taken over before the end, where the
// pointers to source and rule data are dropped.
AnalyzeUrl::AnalyzeUrl(QString ruleText, Arguments arguments)
    : baseUrl(std::move(arguments.baseUrl))
    , m_arguments(std::move(arguments))
    , m_hosts(m_arguments.source)
{
    // The address of a former page may still carry its options, which would otherwise end up
    // within the addresses built on it.
    if (const auto tail = paramPattern().match(baseUrl))
        baseUrl.truncate(tail->start());

    headerMap = TextMap(m_arguments.headerMapF);
    if (const BaseSource* source = m_arguments.source) {
        const TextMap own = source->getHeaderMap(true);
        // Some sources name a proxy here. It is no header, and none is used.
        if (valueOf(own, QStringLiteral("proxy")))
            headerMap = without(headerMap, QStringLiteral("proxy"));
        for (const auto& [name, value] : own) {
            if (name != u"proxy")
                headerMap[name] = value;
        }
        enabledCookieJar = source->usesCookieJar();
        mayAsk = source->isOpen;
    }
    if (m_arguments.ruleData && m_arguments.ruleData->cancelToken)
        cancelToken = *m_arguments.ruleData->cancelToken;
    else if (m_arguments.source && m_arguments.source->cancelToken)
        cancelToken = *m_arguments.source->cancelToken;

    initUrl(ruleText);

    // Source and rule data belong to whoever made this request, and may be gone when it is sent.
    m_arguments.source = nullptr;
    m_arguments.ruleData = nullptr;
}

void AnalyzeUrl::initUrl(const QString& ruleText)
{
    // Scripts take out the blanks between two of them.
    static const Regex brace(u"\\{"_qs);
    const QString rule = ruleText.contains(u'%') ? StringExt::urlDecoded(ruleText) : ruleText;
    ruleUrl = rule;
    // Asked before guardAgainst() can set isLink. The source's own rule therefore stays known for
    // the later comparison with the options' script, even when the scripts have come to count as a
    // page's.
    if (!m_arguments.isLink)
        m_rule = rule;
    analyzeJs();
    // When the outcome is still a piece of the rule, the scripts have added nothing. A rule
    // without scripts contains itself and leaves this false.
    m_isMade = !rule.contains(ruleUrl);
    // Has to come before the places are filled in, because their scripts already run under the
    // isLink that is decided here.
    guardAgainst(brace);
    replaceKeyPageJs();
    fillInMade();
    analyzeUrl();
}

void AnalyzeUrl::guardAgainst(const Regex& syntax)
{
    const QString given = m_arguments.key ? *m_arguments.key : m_arguments.speakText.value_or(QString());
    m_arguments.isLink |= m_isMade && syntax.hasMatch(given);
}

// Walks through the rule from script to script with one running result, which starts as the whole
// rule. Text between two scripts becomes the new result, with the former one put in for its first
// "@result". Text behind the last script does the same for each "@result" in it.
void AnalyzeUrl::analyzeJs()
{
    const QString rule = ruleUrl;
    const QString placeholder = QStringLiteral("@result");
    QString result = rule;
    qsizetype start = 0;
    for (const Regex::Match& match : kJsMatcher().matchAll(rule)) {
        if (start < match.start()) {
            QString text = StringExt::trim(rule.sliced(start, match.start() - start));
            if (const qsizetype at = text.indexOf(placeholder); at >= 0)
                text.replace(at, placeholder.size(), result);
            if (!text.isEmpty())
                result = text;
        }
        // Only the form in the first group is given the running result; the one in the second
        // group runs without it.
        const Json value = match.hasGroup(2) ? evalJS(match.text(2)) : evalJS(match.text(1), Json(result));
        // An array empties the result. Null, a number or an object leaves the former one in place.
        if (value.is_string())
            result = *textOf(value);
        else if (value.is_array())
            result.clear();
        start = match.end();
    }
    const QString rest = StringExt::trim(rule.sliced(start));
    if (!rest.isEmpty())
        result = QString(rest).replace(placeholder, result);

    // A script without a mark, known by its first assignment.
    static const Regex assignment(u".+=.+[;\\n]"_qs);
    // Reached only when nothing above has changed the rule. An address such as "/s?a=b;c" looks
    // like an assignment too; if evaluating it gives null, the address stays as it is.
    if (result == rule && assignment.hasMatch(rule)) {
        const Json value = evalJS(rule);
        if (!value.is_null())
            result = valueText(value);
    }
    ruleUrl = result;
}

// Fills the {{ }} places first and the page lists second, so that a list may contain places: with
// page 2, "<,/page_{{page}}>" is "<,/page_2>" by the time it is split.
void AnalyzeUrl::replaceKeyPageJs()
{
    if (ruleUrl.contains(u"{{") && ruleUrl.contains(u"}}")) {
        static const Regex speaks(u"\\bspeakText\\b"_qs), searches(u"\\bkey\\b"_qs);
        const QString filled = RuleAnalyzer(ruleUrl).innerRuleWithEnd([this](const QString& script) {
            const Json value = evalJS(script);
            const QString text = value.is_null() ? QString() : valueText(value);
            // With a keyword only the word "key" counts; "speakText" is looked for when there is
            // no keyword.
            const bool isGiven = m_arguments.key ? searches.hasMatch(script) : m_arguments.speakText && speaks.hasMatch(script);
            if (!isGiven) {
                // Functions may have read it, and variables hold it.
                static const Regex address(u"^https?://[\\w.:/-]*$"_qs);
                // Any other value goes in unmarked. It counts as made when it has a sign that
                // could open options or a script, unless it is a plain address: "2" for a page
                // changes nothing, while a text with a quotation mark does.
                m_isMade |= !address.hasMatch(text) && openingSigns().hasMatch(text);
                return text;
            }
            // A script that makes the whole address has seen to its places.
            const bool isWhole = ruleUrl.startsWith(u"{{"_qs + script + u"}}"_qs);
            m_isMade |= isWhole;
            // Anywhere else a mark goes in, and whatever fills that place later chooses the
            // encoding.
            return isWhole ? text : m_given.hide(text);
        });
        if (!filled.isEmpty())
            ruleUrl = filled;
    }
    if (!m_arguments.page)
        return;
    const qint64 page = *m_arguments.page;
    for (const Regex::Match& match : pagePattern().matchAll(ruleUrl)) {
        const QStringList pages = match.text(1).split(u',');
        if (page < 1)
            throw Error(QStringLiteral("pages count from 1"));
        // Pages count from 1, and the last entry serves all later pages. "<,/page_2>" has two
        // entries: page 1 takes the first, which is empty, while page 2 and page 5 both take
        // "/page_2".
        const QString chosen = StringExt::trim(page < pages.size() ? pages[page - 1] : pages.last());
        // The list is searched for again because earlier replacements have moved the text.
        if (const qsizetype at = ruleUrl.indexOf(match.text()); at >= 0)
            ruleUrl.replace(at, match.length(), chosen);
    }
}

// Opens the marks in the address, but not those in its options. A value that is the keyword, plain
// or merely percent-encoded, gets a mark again, so it can't open options. Anything else a script
// has made of it is written out, and if options begin there, m_isMade is set.
void AnalyzeUrl::fillInMade()
{
    if (!m_arguments.key)
        return;
    const auto tail = paramPattern().match(ruleUrl);
    const qsizetype end = tail ? tail->start() : ruleUrl.size();
    // For the keyword "a b", the values "a b" and "a%20b" both end as this one mark.
    const QString mark = m_given.hide(*m_arguments.key);
    const QString address = m_given.fill(
        ruleUrl.first(end), [&](const QString& value) { return unencoded(value) == m_arguments.key ? mark : value; });
    m_isMade |= paramPattern().hasMatch(address);
    ruleUrl = address + ruleUrl.sliced(end);
}

// Splits off the options, applies them, and then divides what is left into urlNoQuery and fields.
// baseUrl is cut down to the server only after url has been resolved against it, and before the
// options are read, because their script sees it.
void AnalyzeUrl::analyzeUrl()
{
    const auto tail = paramPattern().match(ruleUrl);
    url = NetworkUtils::getAbsoluteURL(baseUrl, tail ? ruleUrl.first(tail->start()) : ruleUrl);
    // With a base it has been decoded, and what is still encoded there goes out so.
    const QString decoded = baseUrl.isEmpty() ? QString() : m_given.plain(url);
    baseUrl = NetworkUtils::getBaseUrl(url).value_or(baseUrl);
    if (tail)
        readOptions(m_given.outsideQuotes(ruleUrl.sliced(tail->end())));
    // The fields of a search are encoded when they are sent.
    if (!m_arguments.key)
        fillAddress();

    urlNoQuery = url;
    if (method == RequestMethod::post) {
        fillBody();
        const bool hasType = !valueOf(headerMap, QStringLiteral("Content-Type")).value_or(QString()).isEmpty();
        // JSON, XML and bodies with a declared type leave fieldMap empty, which is how request()
        // knows to send the body as it stands.
        if (body && !StringExtensions::isJson(*body) && !StringExtensions::isXml(*body) && !hasType) {
            analyzeFields(*body);
            // The debugger shows it.
            body = m_given.plain(*body);
        }
    } else if (const qsizetype mark = url.indexOf(u'?'); mark >= 0) {
        // Only a GET gives up its query here. A POST keeps it in urlNoQuery, since its fields come
        // from the body.
        urlNoQuery = url.first(mark);
        analyzeFields(url.sliced(mark + 1), m_given.plain(url) == decoded);
    }
    urlNoQuery = m_given.fill(urlNoQuery, percentEncoded);
    fillAddress();
}

// Text that is no JSON is noted, and the request goes on without options; JSON that is no object
// throws. The options without effect are read all the same, so a wrong kind of value throws for
// them too.
void AnalyzeUrl::readOptions(const QString& text)
{
    const Json options = tryJsonDecode(text);
    if (options.is_null()) {
        FaultNotes::add("the options of the address are no JSON: " + m_given.plain(text));
        return;
    }
    if (!options.is_object())
        throw Error(QStringLiteral("the options of an address are no object"));

    const QString name = m_given.plain(option<QString>(options, "method").value_or(QString()));
    if (name.compare(u"post", Qt::CaseInsensitive) == 0)
        method = RequestMethod::post;
    putHeaders(at(options, "headers"));
    const Json& content = at(options, "body");
    if (content.is_string())
        body = textOf(content);
    else if (content.is_structured())
        body = toText(content);
    type = option<QString>(options, "type");
    charset = option<QString>(options, "charset");
    retry = option<qint64>(options, "retry").value_or(0);
    // Known, and without effect.
    option<bool>(options, "webView");
    option<QString>(options, "webJs");
    option<qint64>(options, "serverID");
    option<qint64>(options, "webViewDelayTime");

    if (const auto script = option<QString>(options, "js")) {
        // A quotation mark or a backslash matters inside a script, so this check covers more signs
        // than the one for the address.
        guardAgainst(openingSigns());
        // The script receives url as its result and must find no marks in it. The charset has been
        // read by now, as filling needs it.
        fillAddress();
        const bool isOwn = m_arguments.isLink && m_arguments.source && OwnText::isScript(*m_arguments.source, m_rule, *script);
        const Json value = evalJS(m_given.inScript(*script), Json(url), isOwn);
        if (!value.is_null())
            url = valueText(value);
    }
}

// Headers may be an object or a text that holds one as JSON. The text is decoded and handed back
// here once. Other kinds are ignored, but a header whose value isn't a text throws.
void AnalyzeUrl::putHeaders(const Json& headers)
{
    if (headers.is_string()) {
        const Json decoded = tryJsonDecode(m_given.inJson(*textOf(headers)));
        if (!decoded.is_object())
            throw Error(QStringLiteral("the headers of an address are no object"));
        return putHeaders(decoded);
    }
    if (!headers.is_object())
        return;
    for (const auto& [name, value] : headers.items()) {
        if (!value.is_string())
            throw Error("the header \"" + QString::fromStdString(name) + "\" is no text");
        headerMap[QString::fromStdString(name)] = m_given.plain(*textOf(value));
    }
}

// A keyword stays readable in the address.
void AnalyzeUrl::fillAddress()
{
    url = m_given.fill(url, [this](const QString& value) {
        // Words that a script has already encoded must not be encoded again: "%20" would become
        // "%2520".
        if (m_arguments.key || isEncoded(value))
            return value;
        return charset == u"escape"
            ? StringExtensions::escape(value)
            : QString::fromLatin1(charset::encode(value, charset.value_or(QString()).toLower()).toPercentEncoding());
    });
}

// Forms are left to the split into their fields.
void AnalyzeUrl::fillBody()
{
    if (!body)
        return;
    const QString type = valueOf(headerMap, QStringLiteral("Content-Type")).value_or(QString());
    // The kind of body decides how marks are opened, since a quotation mark needs one escape in
    // JSON and another in XML. A form without a type and without a keyword keeps its marks until
    // it has been split.
    if (StringExtensions::isJson(*body))
        body = m_given.inJson(*body);
    else if (StringExtensions::isXml(*body))
        body = m_given.inXml(*body);
    else if (type.contains(u"urlencoded", Qt::CaseInsensitive))
        body = m_given.fill(*body, [this](const QString& value) { return isEncoded(value) ? value : percentEncoded(value); });
    else if (!type.isEmpty() || !body->contains(u'='))
        body = m_given.plain(*body);
    else if (const auto& key = m_arguments.key) {
        // A script may have written whole fields.
        const QString mark = m_given.hide(*key);
        // Hiding the keyword keeps its own signs from splitting the form. With "a&b" as the
        // keyword, a script's "q=a&b&p=1" still gives the two fields q and p.
        body = m_given.fill(*body, [&](QString value) { return unencoded(value) == key ? mark : value.replace(*key, mark); });
    }
}

// Splits while the marks are still closed and opens them field by field, so "&" or "=" within a
// given value separates nothing. A field without "=" gets an empty value, and of two fields with
// one name the later stays.
void AnalyzeUrl::analyzeFields(const QString& text, bool isDecoded)
{
    static const Regex highByte(u"%[89a-f][0-9a-f]"_qs, Regex::IgnoreCase);
    const QString filled = m_given.plain(text);
    // Escapes from %80 upward that decoding leaves untouched aren't UTF-8, so they belong to
    // another charset and have to travel unchanged.
    m_hasOtherEscapes = highByte.hasMatch(filled) && StringExt::urlDecoded(filled) == filled;
    for (const QString& field : text.split(u'&')) {
        const QStringList parts = field.split(u'=');
        const QString given = m_given.plain(parts.value(1, QStringLiteral("")));
        const QString value = isDecoded ? given : unencoded(given);
        fieldMap[m_given.plain(parts[0])] = isEscaped(value) ? value : encodedValue(value, charset);
    }
    QStringList fields;
    for (const auto& [name, value] : fieldMap)
        fields += name + '=' + value;
    encodedFields = fields.join(u'&');
}

bool AnalyzeUrl::isEscaped(const QString& value) const
{
    static const Regex escape(u"%([0-9a-f]{2}|u[0-9a-f]{4})"_qs, Regex::IgnoreCase);
    return (m_hasOtherEscapes || m_arguments.speakText) && escape.hasMatch(value);
}

QString AnalyzeUrl::unencoded(const QString& value) const
{
    return m_arguments.key && StringExt::urlDecoded(value) == m_arguments.key ? *m_arguments.key : value;
}

bool AnalyzeUrl::isEncoded(const QString& value) const
{
    return m_arguments.key ? value != *m_arguments.key : value.contains(u'%');
}

// Picks the engine for each call, because isLink may have been set since the last one. The
// source's engine comes with the source's record, which is turned into JSON once and kept. The
// address's own engine gets null for the source and is kept for further scripts of the same
// address.
Json AnalyzeUrl::evalJS(const QString& code, const Json& result, bool isOwnInLink)
{
    const auto orNone = [](const auto& value) { return value ? Json(*value) : Json(); };
    const bool isOwn = m_arguments.source && (!m_arguments.isLink || isOwnInLink);
    if (isOwn && !m_source)
        m_source = m_arguments.source->toJson();
    const JsBindings bindings = {
        {"baseUrl", Json(baseUrl)},
        {"page", orNone(m_arguments.page)},
        {"key", orNone(m_arguments.key)},
        {"speakText", m_arguments.speakText ? Json(speakable(*m_arguments.speakText)) : Json()},
        {"speakSpeed", Json(1)},
        {"book", Json()},
        {"source", isOwn ? *m_source : Json()},
        {"result", result},
    };
    if (isOwn)
        return m_arguments.source->engine().eval(code, bindings, RuleLimits::timeLeft());
    // All scripts in the address's own engine share m_linkTime: after one of 300 ms, 1700 of the
    // 2000 ms are left. The smaller of this and the time left to the rules applies.
    const auto time = std::min(m_linkTime, RuleLimits::timeLeft());
    if (time.count() == 0)
        throw Error(QStringLiteral("the scripts of the address take too long"));
    if (!m_ownEngine) {
        m_ownEngine = JsEngine::withPresets({.memory = 64u << 20});
        SourceJsEngine::setupPlainChannels(*m_ownEngine);
    }
    QElapsedTimer timer;
    timer.start();
    const Json value = m_ownEngine->eval(code, bindings, time);
    // Taking off no more than what is left keeps the rest from going below zero, so the test for
    // zero above holds.
    m_linkTime -= std::min(m_linkTime, std::chrono::milliseconds(timer.elapsed()));
    return value;
}

}
