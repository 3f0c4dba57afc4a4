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

    explicit ElementsSingle(const QString& step) { findIndexSet(step); }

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

    Elements select(_xmlNode* root) const;
    Elements selectByClass(_xmlNode* root, const QString& classes) const;
    std::vector<int> positionsAmong(int count) const;
};

}
