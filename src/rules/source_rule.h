// One piece of a rule: its syntax, its variable assignments and the parts that its text is put together from.
#pragma once

#include "model/text_map.h"
#include "rules/rule_value.h"

#include <QHash>
#include <QList>
#include <QString>

#include <memory>
#include <vector>

namespace reader {

class AnalyzeRule;

enum class Mode {
    defaultMode, // element selectors
    xpath,
    json,
    js,
    regex,
};

class SourceRule {
public:
    SourceRule(AnalyzeRule& owner, const QString& text, Mode mode = Mode::defaultMode);

    // Puts `rule` together anew for a result, and takes the "##" replacement off it.
    void makeUpRule(const RuleValue& result, const RuleValue& content);
    // Whether `rule` holds what a page or a script gave.
    bool isFilledIn() const { return !m_isFinal; }

    QString sourceText;
    QString rule;
    QString replacePattern;
    QString replacement;
    // Names of variables with the rules that give their values.
    TextMap putMap;
    QList<QString> parts;
    // 0 plain text, 1 to 99 a group of the result, -1 an embedded script or rule, -2 a variable.
    QList<int> partKinds;
    Mode mode;

    static QString splitPutRule(const QString& text, TextMap& putMap);

private:
    void initializeRule();
    void splitEvalAndRegex();
    void splitRegex(const QString& text);
    QString valueOfPart(qsizetype index, const RuleValue& result, const RuleValue& content);
    bool isEmbeddedRule(qsizetype index) const;
    bool isWritten(qsizetype index, const QString& value) const;
    QString writtenBehind(qsizetype index) const;
    std::shared_ptr<SourceRule> embeddedRule(qsizetype index);

    AnalyzeRule* m_owner;
    // The rules between "{{" and "}}", by their part.
    QHash<qsizetype, std::shared_ptr<SourceRule>> m_embedded;
    bool m_isFinal = false;
};

using SourceRules = std::vector<std::shared_ptr<SourceRule>>;

}
