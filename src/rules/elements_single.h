// One step of an element rule: what it selects, and which of the elements found it keeps by their position.
#pragma once

#include "rules/css_selector.h"

#include <QString>

#include <optional>
#include <variant>
#include <vector>

namespace reader {

// The matching elements beneath the root. Never fails: a selector that can't be read finds nothing, and one with an
// unknown function such as ":contains(...)" is cut before its first colon.
Elements tryQuerySelectorAll(_xmlNode* element, const QString& selector);

class ElementsSingle {
public:
    struct Range {
        std::optional<int> start;
        std::optional<int> end;
        int step = 1;
    };

    explicit ElementsSingle(const QString& step);

    Elements getElementsSingle(_xmlNode* root) const;

    // '.' keeps the listed positions, '!' drops them, a blank keeps everything.
    QChar indexMode = u'.';
    QString selector;
    std::vector<int> dotIndexes;
    std::vector<std::variant<int, Range>> bracketItems;

private:
    void findIndexSet(const QString& step);
    bool findBracketedSet(const QString& step);
    bool findDottedSet(const QString& step);

    void readSelector();
    Elements select(_xmlNode* root) const;
    std::vector<int> positionsAmong(int count) const;

    // What the selector says, read once: a step is taken for each item of a list.
    enum class Kind { Children, Class, Tag, Text, Nothing };
    Kind m_kind = Kind::Nothing;
    QString m_name;
    std::shared_ptr<const CssSelector> m_query;
    // For a step with several classes: the first one alone.
    std::shared_ptr<const CssSelector> m_firstClass;
};

}
