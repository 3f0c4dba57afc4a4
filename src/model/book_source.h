// How to use one website: where it lists its books, and the rules that read its pages.
#pragma once

#include "base/ana_log_level.h"
#include "model/rule_data.h"
#include "model/rule_groups.h"

#include <QDateTime>

#include <functional>
#include <memory>
#include <optional>

namespace reader {

class AnalyzeRule;
class BookSource;
struct Discovery;

using BookSourcePtr = std::shared_ptr<BookSource>;

// What is stored and exchanged.
struct BookSourceFields {
    QString bookSourceComment;
    QString bookSourceGroup;
    QString bookSourceName;
    // 0 text, 1 audio, 2 images, 3 file.
    qint64 bookSourceType = 0;
    // Names the source.
    QString bookSourceUrl;
    QString bookUrlPattern;
    QString concurrentRate;
    QString coverDecodeJs;
    qint64 customOrder = 0;
    bool enabled = true;
    bool enabledCookieJar = false;
    bool enabledExplore = false;
    QString exploreUrl;
    QString exploreScreen;
    QString header;
    qint64 lastUpdateTime = QDateTime::currentMSecsSinceEpoch();
    QString loginCheckJs;
    QString loginUi;
    QString loginUrl;
    qint64 respondTime = 0;
    RuleBookInfo ruleBookInfo;
    RuleContent ruleContent;
    RuleSearch ruleExplore;
    RuleReview ruleReview;
    RuleSearch ruleSearch;
    RuleToc ruleToc;
    QString searchUrl;
    QString variableComment;
    // How well the source works; 0 when that was never measured.
    qint64 weight = 0;

    // From an object or a text that holds one, in the current or the older key set. Never fails: it stops at the first
    // value of a wrong kind, keeps what it read, and names that key in `stoppedAt`. A source that stopped before
    // "variableComment" lacks rules and must not replace a stored one.
    static BookSourceFields fromJson(const Json& json, std::optional<QString>* stoppedAt = nullptr);
    // Overwrites what the object holds. Rule groups that it lacks become empty.
    void updateFromJson(const Json& json);
    Json toJson() const;
};

class BookSource : public BookSourceFields, public RuleDataInterface, public std::enable_shared_from_this<BookSource> {
public:
    explicit BookSource(BookSourceFields fields = {}) : BookSourceFields(std::move(fields)) { }

    static BookSourcePtr fromJson(const Json& json, std::optional<QString>* stoppedAt = nullptr);
    // None unless the text is JSON and gives a source with an address.
    static BookSourcePtr fromString(const QString& text);
    Json toJson() const override { return BookSourceFields::toJson(); }
    // The same stored fields; everything else starts afresh.
    BookSourcePtr copyWith() const;

    QString key() const override { return bookSourceUrl; }
    std::optional<QString> headerRule() const override { return header; }
    bool usesCookieJar() const override { return enabledCookieJar; }

    // Runs a script for this source. Null when it fails.
    Json evalJS(const QString& code);

    // The source as an entry of the discovery lists. Stays as it was on first use.
    Discovery discovery();

    // Made by the rule engine on first use.
    std::shared_ptr<AnalyzeRule> analyzeRule;
    // Follows the analyses of this source.
    AnaLogHook log;
    // Stores `weight` and `respondTime` when an analysis changed them.
    std::function<void(const BookSourceFields&)> updateWeight;
    // Why the last search wasn't answered; none when it was.
    std::optional<QString> failure;

    // Two records of the same address are the same source.
    friend bool operator==(const BookSource& a, const BookSource& b) { return a.bookSourceUrl == b.bookSourceUrl; }
    friend size_t qHash(const BookSource& source, size_t seed = 0) { return ::qHash(source.bookSourceUrl, seed); }

private:
    std::shared_ptr<const Discovery> m_discovery;
};

}
