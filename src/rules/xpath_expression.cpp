/*
 * Runs XPath expressions with libxml2's own evaluator and gives the nodes as HtmlNodes of the same
 * page. An expression that is to start at the node is first rewritten by startedHere, so that its
 * absolute paths begin at the variable $here. Then the thread's Evaluator compiles it, or takes it
 * from its memo, and runs it with a limit on operations. The page, the node and the variable are
 * set in the shared context just for the run.
 */
#include "rules/xpath_expression.h"

#include "rules/rule_memo.h"

#include <libxml/xpath.h>
#include <libxml/xpathInternals.h>

#include <memory>

namespace reader {

namespace {

// Must stay the name that startedHere writes behind "$".
constexpr auto kHere = "here";
// A few seconds at most, whatever the expression and the page.
constexpr unsigned long kMostSteps = 50'000'000;

const xmlChar* xmlChars(const char* text) { return reinterpret_cast<const xmlChar*>(text); }

// ":" is left out, so behind "child::" a name counts as an operand again, even one called "div".
bool isNameCharacter(QChar c) { return c.isLetterOrNumber() || c == u'_' || c == u'-' || c == u'.'; }

bool isOperatorName(QStringView word) { return word == u"and" || word == u"or" || word == u"div" || word == u"mod"; }

// Whether a step can begin with the character.
bool beginsStep(QChar c) { return c.isLetter() || c == u'_' || c == u'.' || c == u'*' || c == u'@'; }

using Compiled = std::shared_ptr<xmlXPathCompExpr>;

// What a thread evaluates with. It holds no node between two evaluations.
class Evaluator {
public:
    static Evaluator& ofThread()
    {
        thread_local Evaluator evaluator;
        return evaluator;
    }

    Evaluator() : m_context(xmlXPathNewContext(nullptr), xmlXPathFreeContext)
    {
        // Failures are results here, not lines on the console.
        m_context->error = [](void*, auto) { };
        m_context->opLimit = kMostSteps;
    }

    Compiled compile(const QString& expression)
    {
        return m_compiled.get(expression, [&] {
            const std::string utf8 = expression.toStdString();
            // A shared_ptr calls its own deleter for a null too, which is what an invalid
            // expression compiles to.
            return Compiled(xmlXPathCtxtCompile(m_context.get(), xmlChars(utf8.c_str())), [](xmlXPathCompExpr* compiled) {
                if (compiled)
                    xmlXPathFreeCompExpr(compiled);
            });
        });
    }

    std::unique_ptr<xmlXPathObject, decltype(&xmlXPathFreeObject)> run(
        const Compiled& compiled, const HtmlNode& node, bool isHere)
    {
        m_context->doc = node.page().get();
        m_context->node = node.raw();
        // The context would count on across runs; from 0 this one gets the whole of kMostSteps.
        m_context->opCount = 0;
        m_context->depth = 0;
        if (isHere)
            xmlXPathRegisterVariable(m_context.get(), xmlChars(kHere), xmlXPathNewNodeSet(node.raw()));
        auto* result = xmlXPathCompiledEval(compiled.get(), m_context.get());
        // Registering null takes the variable away, so the context keeps no pointer into the page.
        if (isHere)
            xmlXPathRegisterVariable(m_context.get(), xmlChars(kHere), nullptr);
        m_context->doc = nullptr;
        m_context->node = nullptr;
        return {result, xmlXPathFreeObject};
    }

private:
    std::unique_ptr<xmlXPathContext, decltype(&xmlXPathFreeContext)> m_context;
    RuleMemo<Compiled> m_compiled;
};

}

QString XPathExpression::startedHere(const QString& expression)
{
    QString result;
    // Behind an operand "/" goes on with its path; anywhere else it begins one.
    bool isBehindOperand = false;
    for (qsizetype at = 0; at < expression.size();) {
        const QChar c = expression[at];
        qsizetype end = at + 1;
        if (c == u'"' || c == u'\'') {
            // A quoted text is copied whole, so a slash in it stays as it is.
            const qsizetype quote = expression.indexOf(c, end);
            end = quote < 0 ? expression.size() : quote + 1;
            isBehindOperand = true;
        } else if (isNameCharacter(c) && c != u'-') {
            while (end < expression.size() && isNameCharacter(expression[end]))
                ++end;
            // In "a div /b" the word is an operator and "/b" begins a path; in "div/a" it is an
            // element and the path goes on.
            isBehindOperand = !isBehindOperand || !isOperatorName(QStringView(expression).sliced(at, end - at));
        } else if (c == u'/') {
            if (!isBehindOperand)
                result += u"$here"_qs;
            while (end < expression.size() && expression[end].isSpace())
                ++end;
            const QChar next = end < expression.size() ? expression[end] : QChar();
            // "$here/" with nothing behind it would be invalid, so "/ | a" becomes "$here| a".
            if (!isBehindOperand && next != u'/' && !beginsStep(next)) {
                // "/" alone is the node itself.
                isBehindOperand = true;
                at = end;
                continue;
            }
            end = next == u'/' ? end + 1 : at + 1;
            isBehindOperand = false;
        } else if (c == u'*') {
            // Behind an operand it multiplies; elsewhere it stands for a name and is an operand
            // itself.
            isBehindOperand = !isBehindOperand;
        } else if (!c.isSpace()) {
            isBehindOperand = c == u')' || c == u']';
        }
        result += QStringView(expression).sliced(at, end - at);
        at = end;
    }
    return result;
}

std::optional<QList<HtmlNode>> XPathExpression::evaluate(const QString& expression, const HtmlNode& node, bool startsHere)
{
    Evaluator& evaluator = Evaluator::ofThread();
    const Compiled compiled = evaluator.compile(startsHere ? startedHere(expression) : expression);
    if (!compiled)
        return std::nullopt;
    const auto result = evaluator.run(compiled, node, startsHere);
    // There is no result when the evaluation fails or reaches the limit.
    if (!result || result->type != XPATH_NODESET)
        return std::nullopt;
    QList<HtmlNode> nodes;
    // An empty set may come without a nodesetval.
    for (int i = 0; result->nodesetval && i < result->nodesetval->nodeNr; ++i) {
        auto* found = result->nodesetval->nodeTab[i];
        if (found->type == XML_DOCUMENT_NODE)
            found = xmlDocGetRootElement(reinterpret_cast<xmlDoc*>(found));
        if (found)
            nodes.emplaceBack(node.page(), found);
    }
    return nodes;
}

}
