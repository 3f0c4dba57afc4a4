// Evaluates the rules of a source against a page, or against one item of a list that an earlier rule selected.
#pragma once

#include "base/uri.h"
#include "model/rule_data.h"
#include "rules/rule_value.h"
#include "rules/source_rule.h"

#include <QStringList>

#include <memory>
#include <optional>
#include <unordered_map>

namespace reader {

class AnalyzeByJSoup;
class AnalyzeByXPath;
class AnalyzeByJSonPath;

// A value with the evaluators built on it so far. Copies share them.
struct RuleSubject {
    RuleValue value;
    std::shared_ptr<const AnalyzeByJSoup> elements = nullptr;
    std::shared_ptr<const AnalyzeByXPath> xpath = nullptr;
    std::shared_ptr<const AnalyzeByJSonPath> json = nullptr;
};

// What one analysis works on. Analyses of one source keep their own and lend it to the source's evaluator for as long
// as they evaluate; copying it is cheap.
struct RuleState {
    // The record whose variables rules write and read: a book, a chapter, an article or a source.
    std::shared_ptr<RuleDataInterface> ruleData;
    RuleSubject content;
    // The item that was read last: the fields of one are read one after another.
    RuleSubject item;
    std::optional<QString> baseUrl;
    std::optional<Uri> redirectUrl;
    // Set by a list rule that is a regular expression: the rules that follow are templates over its groups.
    bool isRegex = false;
    // The engine holds the records as they are. Unset it when one changes.
    bool areRecordsBound = false;
};

// Never waits, and reads no preferences: made for pool threads. One thread at a time uses it, its source and its
// rule data. An unbalanced rule throws an Error.
class AnalyzeRule {
public:
    // The source must outlive the evaluator (it usually owns it).
    explicit AnalyzeRule(BaseSource* source = nullptr, std::shared_ptr<RuleDataInterface> ruleData = nullptr);

    // Not to be copied: its pieces of rules refer to it.
    AnalyzeRule(const AnalyzeRule&) = delete;
    AnalyzeRule& operator=(const AnalyzeRule&) = delete;

    // Public, because analyses set `ruleData`, `baseUrl` and `isRegex` between evaluations.
    RuleState state;

    BaseSource* source() const { return m_source; }

    // The page, or a value that a rule gave. None counts as the empty text.
    void setContent(RuleValue content);

    // The items that a list rule selects.
    RuleValue::List getElements(const QString& rule);
    // The value that a rule selects, or none.
    RuleValue getElement(const QString& rule);
    // The text of one field. `mContent` is an item to read instead of the content.
    QString getString(const QString& rule, const RuleValue& mContent = {}, bool isUrl = false, bool unescape = true);
    QString getStringFromRules(
        const SourceRules& pieces, const RuleValue& mContent = {}, bool isUrl = false, bool unescape = true);
    // A field with several values, always of the content.
    QStringList getStringList(const QString& rule);
    QStringList getStringListFromRules(const SourceRules& pieces);

    SourceRules splitSourceRule(const QString& rule, bool regexAllowed = false);
    const SourceRules& splitSourceRuleCacheString(const QString& rule);

    // Variables, of the rule data or else of the source.
    void put(const QString& key, const QString& value);
    QString get(const QString& key) const;
    void putRule(const TextMap& putMap, const RuleValue& content);

    // The value of a script, or none. Only a text reaches the script as `result`.
    RuleValue evalJS(const QString& code, const RuleValue& result = {});
    QString replaceRegex(const QString& text, const SourceRule& piece) const;
    // Keeps the former address when the text is none. Gives the one now held.
    std::optional<Uri> setRedirectUrl(const QString& url);

private:
    // The value with its evaluators: those of the content and of the item read last are kept.
    RuleSubject& subjectFor(const RuleValue& value);
    std::shared_ptr<const AnalyzeByJSoup> elementsOf(const RuleValue& value);
    std::shared_ptr<const AnalyzeByXPath> xpathOf(const RuleValue& value);
    std::shared_ptr<const AnalyzeByJSonPath> jsonOf(const RuleValue& value);

    RuleValue selectElements(const SourceRule& piece, const RuleValue& value);
    RuleValue selectElement(const SourceRule& piece, const RuleValue& value);
    RuleValue readEntry(SourceRule& piece, const RuleValue& map);
    RuleValue assembledOrEntry(SourceRule& piece, const RuleValue& map);
    RuleValue evaluateChain(const SourceRules& pieces, const RuleValue& subject, const RuleValue& mContent, bool isUrl);
    RuleValue readString(const SourceRule& piece, const RuleValue& value, bool isUrl);
    RuleValue readStringList(const SourceRule& piece, const RuleValue& value);
    RuleValue replaceInEach(const RuleValue& value, const SourceRule& piece) const;
    QString absoluteUrl(const QString& link);

    BaseSource* m_source;
    // The cached lists stay in place while rules that are evaluated inside others add to them.
    std::unordered_map<QString, SourceRules> m_ruleCache;
};

}
