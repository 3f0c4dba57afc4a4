// A rule's address made into a request: scripts, placeholders, page lists and the options behind the address.
#pragma once

#include "base/regex.h"
#include "model/rule_data.h"
#include "net/str_response.h"
#include "rules/given_text.h"
#include "rules/source_hosts.h"

namespace reader {

class JsEngine;

enum class RequestMethod { get, post };
QString toString(RequestMethod method);

struct AnalyzeUrlArguments {
    std::optional<QString> key = {};
    // None: page lists stay as they are.
    std::optional<qint64> page = {};
    std::optional<QString> speakText = {};
    QString baseUrl = {};
    // Owns headers, cookie setting and script engine. Not touched after construction.
    BaseSource* source = nullptr;
    // The address comes out of a page. Unless the source's rules have written them into its options, its scripts get an engine
    // of their own for a short time, and learn nothing of the source, which holds logins. Without a source that is always so.
    bool isLink = false;
    // On whose behalf the request is made; its cancel token comes before the source's.
    const RuleDataInterface* ruleData = nullptr;
    TextMap headerMapF = {};
};

class AnalyzeUrl {
public:
    using Arguments = AnalyzeUrlArguments;

    // Runs scripts: made for pool threads. Throws for options of a wrong kind.
    explicit AnalyzeUrl(QString ruleText, Arguments arguments = {});

    // The stages of the address, in the order in which they come about.
    QString ruleUrl;
    QString url;
    // Afterwards scheme and host of `url`.
    QString baseUrl;
    RequestMethod method = RequestMethod::get;
    TextMap headerMap;
    std::optional<QString> body;
    // When set, the answer is given as hexadecimal text.
    std::optional<QString> type;
    std::optional<QString> charset;
    qint64 retry = 0;
    bool enabledCookieJar = true;
    // The query of a GET or the form of a POST, with values already encoded when there is a charset.
    TextMap fieldMap;
    QString encodedFields;
    QString urlNoQuery;
    CancelToken cancelToken;
    // The user has opened the source by itself: it asks before it goes to the server of its own address in the local network.
    // Others fail there.
    bool mayAsk = false;
    // The longest time for an answer, without that in which the user is asked. Pages have their own.
    std::chrono::milliseconds patience = std::chrono::seconds(300);

    // The request itself, from the interface thread. Each fails with HttpError for any status outside 200 to 299.
    enum class ResponseType {
        bytes,
        stream, // ends with the first piece of the body
    };
    Task<StrResponse> getStrResponse() const;
    Task<HttpResponse> getResponse(ResponseType responseType = ResponseType::bytes) const;
    Task<QByteArray> getBytesResponse() const;
    // The content of a "data:" address.
    std::optional<QByteArray> getByteArrayIfDataUri() const;

private:
    void initUrl(const QString& ruleText);
    void analyzeJs();
    void replaceKeyPageJs();
    void analyzeUrl();
    void readOptions(const QString& text);
    void putHeaders(const Json& headers);
    // A page may have named the keyword, or holds the words to speak. Where a script has written them into the address as it
    // liked, and they hold this syntax, the scripts in it count as the page's.
    void guardAgainst(const Regex& syntax);
    // A keyword: what scripts have made of it is meant for an address as it stands, or writes the options.
    void fillInMade();
    void fillAddress();
    void fillBody();
    void analyzeFields(const QString& text, bool isDecoded = false);
    // Links and forms hold escapes of their site's charset. Where they aren't UTF-8 none was decoded, and all travel as
    // they are. So do words to speak: a script has encoded them, or a place in the address.
    bool isEscaped(const QString& value) const;
    // The keyword itself where a script has done no more than to encode it.
    QString unencoded(const QString& value) const;
    // A script has encoded it: it has made something of the keyword, or there is a "%", which words to speak have none of.
    bool isEncoded(const QString& value) const;
    // The value of a script that sees the arguments; null when it fails. `isOwnInLink`: the source has written it into the link.
    Json evalJS(const QString& code, const Json& result = {}, bool isOwnInLink = false);

    HttpRequest request() const;
    Task<HttpResponse> fetch(HttpRequest request) const;
    QByteArray encodeFields() const;
    // The query of a GET; empty for a POST.
    QByteArray query() const;

    Arguments m_arguments;
    // As the source has written it; empty for a link.
    QString m_rule;
    SourceHosts m_hosts;
    GivenText m_given;
    // A script has put the keyword or the words to speak where they may open options.
    bool m_isMade = false;
    bool m_hasOtherEscapes = false;
    // Made when the first script needs it.
    std::optional<Json> m_source;
    std::shared_ptr<JsEngine> m_ownEngine;
    // The time that is left for all scripts of a link, which may be thousands.
    std::chrono::milliseconds m_linkTime = std::chrono::seconds(2);
};

}
