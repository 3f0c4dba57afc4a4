// A compiled CSS selector, and the query that finds its elements in a page.
#pragma once

#include <QString>

#include <memory>
#include <string>
#include <vector>

struct _xmlNode;

namespace reader {

using Elements = std::vector<_xmlNode*>;

class CssSelector {
public:
    enum class State {
        Valid,
        UnsupportedFunction, // such as ":contains(...)"
        Invalid,
    };

    explicit CssSelector(const QString& text);
    // Compiled once for each thread.
    static std::shared_ptr<const CssSelector> of(const QString& text);

    State state() const { return m_state; }

    // The matching elements beneath the root in document order; the root itself is never one. Its ancestors count for
    // selectors such as "div a".
    Elements select(_xmlNode* root) const;

    struct Complex;
    using List = std::vector<Complex>;

    enum class Combinator : char { Descendant, Child, NextSibling, LaterSibling };

    struct Attribute {
        std::string name;
        char match = 0; // the sign before "=", "=" itself, or 0: any value
        std::string value;
        bool ignoreCase = false;
    };

    struct Pseudo {
        enum Kind {
            Never,
            Root,
            Scope,
            Empty,
            Link,
            Checked,
            Disabled,
            Enabled,
            Nth, // factor * n + offset
            Not,
            Is,
            Has,
        };
        Kind kind = Never;
        int factor = 0;
        int offset = 0;
        bool fromEnd = false;
        bool ofType = false;
        std::shared_ptr<const List> arguments = nullptr;
    };

    // What one element must fulfil, and how it stands to the element that the compound before describes.
    struct Compound {
        Combinator combinator = Combinator::Descendant;
        std::string tag; // empty: any
        std::vector<std::string> ids;
        std::vector<std::string> classes;
        std::vector<Attribute> attributes;
        std::vector<Pseudo> pseudos;
    };

    struct Complex {
        std::vector<Compound> compounds;
    };

private:
    State m_state = State::Valid;
    List m_list;
};

}
