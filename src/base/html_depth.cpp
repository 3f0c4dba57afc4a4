/*
 * Estimates how deep the parser would nest a page, without building a tree. isHtmlDeeperThan runs
 * once through the text, skips comments and raw text, and hands start and end tags to OpenTags.
 * That keeps a stack of open tags by simplified HTML5 rules: which end tags may be left out, and
 * how far an end tag reaches. The tables in kTags drive these rules together with the two
 * functions that say where a search stops.
 */
#include "base/html_depth.h"

#include <gumbo.h>

#include <array>
#include <initializer_list>
#include <vector>

namespace reader {

namespace {

enum Trait : unsigned char {
    Ignored = 1, // has no content, or doesn't open a further level
    Raw = 2, // its content holds no tags
    Formatting = 4, // closed across blocks, which then stay open
    Block = 8, // inline tags and paragraphs end at it
    Scope = 16, // end tags of others don't reach beyond it
    TablePart = 32,
};

// Tags of one group end each other when the end tag is left out.
enum Group : unsigned char { NoGroup, ListItem, Definition, Paragraph, Option, Cell, Row, RowGroup, Heading, Ruby, Button };

struct Tags {
    // Names that gumbo doesn't know share one entry without traits: they open a level, and the end
    // tag of one can close another.
    std::array<unsigned char, GUMBO_TAG_LAST + 1> traits = {};
    std::array<Group, GUMBO_TAG_LAST + 1> groups = {};

    constexpr Tags()
    {
        add(Ignored,
            {GUMBO_TAG_HTML, GUMBO_TAG_HEAD, GUMBO_TAG_BODY, GUMBO_TAG_FORM, GUMBO_TAG_AREA, GUMBO_TAG_BASE, GUMBO_TAG_BASEFONT,
                GUMBO_TAG_BGSOUND, GUMBO_TAG_BR, GUMBO_TAG_COL, GUMBO_TAG_EMBED, GUMBO_TAG_FRAME, GUMBO_TAG_HR, GUMBO_TAG_IMAGE,
                GUMBO_TAG_IMG, GUMBO_TAG_INPUT, GUMBO_TAG_KEYGEN, GUMBO_TAG_LINK, GUMBO_TAG_META, GUMBO_TAG_PARAM,
                GUMBO_TAG_SOURCE, GUMBO_TAG_TRACK, GUMBO_TAG_WBR});
        add(Raw,
            {GUMBO_TAG_SCRIPT, GUMBO_TAG_STYLE, GUMBO_TAG_TITLE, GUMBO_TAG_TEXTAREA, GUMBO_TAG_XMP, GUMBO_TAG_IFRAME,
                GUMBO_TAG_NOEMBED, GUMBO_TAG_NOFRAMES, GUMBO_TAG_PLAINTEXT});
        add(Formatting,
            {GUMBO_TAG_A, GUMBO_TAG_B, GUMBO_TAG_BIG, GUMBO_TAG_CODE, GUMBO_TAG_EM, GUMBO_TAG_FONT, GUMBO_TAG_I, GUMBO_TAG_NOBR,
                GUMBO_TAG_S, GUMBO_TAG_SMALL, GUMBO_TAG_STRIKE, GUMBO_TAG_STRONG, GUMBO_TAG_TT, GUMBO_TAG_U});
        add(Block,
            {GUMBO_TAG_ADDRESS, GUMBO_TAG_ARTICLE, GUMBO_TAG_ASIDE, GUMBO_TAG_BLOCKQUOTE, GUMBO_TAG_BUTTON, GUMBO_TAG_CENTER,
                GUMBO_TAG_DD, GUMBO_TAG_DETAILS, GUMBO_TAG_DIR, GUMBO_TAG_DIV, GUMBO_TAG_DL, GUMBO_TAG_DT, GUMBO_TAG_FIELDSET,
                GUMBO_TAG_FIGCAPTION, GUMBO_TAG_FIGURE, GUMBO_TAG_FOOTER, GUMBO_TAG_FRAMESET, GUMBO_TAG_H1, GUMBO_TAG_H2,
                GUMBO_TAG_H3, GUMBO_TAG_H4, GUMBO_TAG_H5, GUMBO_TAG_H6, GUMBO_TAG_HEADER, GUMBO_TAG_HGROUP, GUMBO_TAG_LI,
                GUMBO_TAG_LISTING, GUMBO_TAG_MAIN, GUMBO_TAG_MENU, GUMBO_TAG_NAV, GUMBO_TAG_NOSCRIPT, GUMBO_TAG_OL, GUMBO_TAG_P,
                GUMBO_TAG_PRE, GUMBO_TAG_SECTION, GUMBO_TAG_SELECT, GUMBO_TAG_SUMMARY, GUMBO_TAG_UL});
        add(Block | Scope,
            {GUMBO_TAG_APPLET, GUMBO_TAG_MARQUEE, GUMBO_TAG_MATH, GUMBO_TAG_OBJECT, GUMBO_TAG_SVG, GUMBO_TAG_TABLE,
                GUMBO_TAG_TEMPLATE});
        add(Block | Scope | TablePart, {GUMBO_TAG_CAPTION, GUMBO_TAG_TD, GUMBO_TAG_TH});
        add(Block | TablePart, {GUMBO_TAG_COLGROUP, GUMBO_TAG_TBODY, GUMBO_TAG_TFOOT, GUMBO_TAG_THEAD, GUMBO_TAG_TR});

        join(ListItem, {GUMBO_TAG_LI});
        join(Definition, {GUMBO_TAG_DT, GUMBO_TAG_DD});
        join(Paragraph, {GUMBO_TAG_P});
        join(Option, {GUMBO_TAG_OPTION, GUMBO_TAG_OPTGROUP});
        join(Cell, {GUMBO_TAG_TD, GUMBO_TAG_TH});
        join(Row, {GUMBO_TAG_TR});
        join(RowGroup, {GUMBO_TAG_TBODY, GUMBO_TAG_THEAD, GUMBO_TAG_TFOOT, GUMBO_TAG_CAPTION, GUMBO_TAG_COLGROUP});
        join(Heading, {GUMBO_TAG_H1, GUMBO_TAG_H2, GUMBO_TAG_H3, GUMBO_TAG_H4, GUMBO_TAG_H5, GUMBO_TAG_H6});
        join(Ruby, {GUMBO_TAG_RB, GUMBO_TAG_RP, GUMBO_TAG_RT, GUMBO_TAG_RTC});
        join(Button, {GUMBO_TAG_BUTTON});
    }

    constexpr void add(int trait, std::initializer_list<GumboTag> tags)
    {
        for (const auto tag : tags)
            traits[tag] |= trait;
    }
    constexpr void join(Group group, std::initializer_list<GumboTag> tags)
    {
        for (const auto tag : tags)
            groups[tag] = group;
    }
};

constexpr Tags kTags;

bool is(GumboTag tag, int trait) { return kTags.traits[tag] & trait; }

class OpenTags {
public:
    size_t depth() const { return m_open.size(); }
    // Looking for the tag that an end tag closes is what makes deep pages slow, here as in the parser.
    size_t steps() const { return m_steps; }
    bool isInForeignContent() const { return m_counts[GUMBO_TAG_SVG] || m_counts[GUMBO_TAG_MATH]; }

    void start(GumboTag tag)
    {
        // A cell or row outside of tables and templates opens nothing, so a long run of stray td
        // tags doesn't count as depth.
        if (is(tag, Ignored) || (is(tag, TablePart) && !m_counts[GUMBO_TAG_TABLE] && !m_counts[GUMBO_TAG_TEMPLATE]))
            return;
        // A new link first ends the open one, unless a table or the like lies between. Ruby parts
        // end each other just within a ruby.
        if (tag == GUMBO_TAG_A || tag == GUMBO_TAG_NOBR)
            end(tag);
        else if (kTags.groups[tag] != NoGroup && (kTags.groups[tag] != Ruby || m_counts[GUMBO_TAG_RUBY]))
            endSameGroup(tag);
        m_open.push_back(tag);
        ++m_counts[tag];
    }

    void end(GumboTag tag)
    {
        // Spares an end tag without a partner the search through the whole stack.
        if (!m_counts[tag])
            return;
        bool overBlock = false;
        for (size_t i = m_open.size(); i-- > 0;) {
            ++m_steps;
            const auto open = m_open[i];
            if (open == tag) {
                // With b, div open, the end of b takes out b and leaves div open. With b, i open,
                // it closes both.
                if (overBlock && is(tag, Formatting))
                    remove(i);
                else
                    cut(i);
                return;
            }
            if (endStopsAt(tag, open))
                return;
            overBlock |= is(open, Block);
        }
    }

private:
    static bool endStopsAt(GumboTag tag, GumboTag open)
    {
        // The end of a table closes whatever is open in it, but doesn't leave a template. Ends of
        // its parts stay within the innermost table.
        if (tag == GUMBO_TAG_TABLE)
            return open == GUMBO_TAG_TEMPLATE;
        if (is(tag, TablePart))
            return open == GUMBO_TAG_TABLE || open == GUMBO_TAG_TEMPLATE;
        if (is(open, Scope))
            return true;
        // The end of an item doesn't reach past a list: with li, ul open it closes nothing.
        if (tag == GUMBO_TAG_LI)
            return open == GUMBO_TAG_UL || open == GUMBO_TAG_OL;
        // Ends of inline tags and paragraphs stop at a block: with span, div open the end of span
        // closes nothing. Ends of formatting tags and of other blocks go on.
        return is(open, Block) && !is(tag, Formatting) && (tag == GUMBO_TAG_P || !is(tag, Block));
    }

    static bool startStopsAt(Group group, GumboTag open)
    {
        switch (group) {
        case ListItem:
        case Definition:
            // With li, div open a new li closes both; with li, ul open it stops at ul and becomes
            // a deeper level.
            return is(open, Block) && open != GUMBO_TAG_ADDRESS && open != GUMBO_TAG_DIV && open != GUMBO_TAG_P;
        case Cell:
        case Row:
        case RowGroup:
            // A new cell closes the last one with whatever is open in it, but none of an outer
            // table: table, tr, td, b becomes table, tr, td.
            return open == GUMBO_TAG_TABLE || open == GUMBO_TAG_TEMPLATE;
        case Option:
        case Heading:
        case Ruby:
            // Just the top of the stack is looked at: h2 closes an h1 there, but nests when h1, b
            // are open.
            return true;
        default:
            // For paragraphs and buttons. With p, b open a new p closes both; with p, div open it
            // nests.
            return is(open, Block);
        }
    }

    void endSameGroup(GumboTag tag)
    {
        const auto group = kTags.groups[tag];
        for (size_t i = m_open.size(); i-- > 0;) {
            ++m_steps;
            // Compared before the stop is asked for, because li and p are blocks themselves and
            // would end the search.
            if (kTags.groups[m_open[i]] == group)
                return cut(i);
            if (startStopsAt(group, m_open[i]))
                return;
        }
    }

    void cut(size_t size)
    {
        // Keeps m_counts equal to how often each tag stands in m_open, on which start() and end()
        // rely to skip searches.
        for (; m_open.size() > size; m_open.pop_back())
            --m_counts[m_open.back()];
    }

    void remove(size_t index)
    {
        --m_counts[m_open[index]];
        m_open.erase(m_open.begin() + ptrdiff_t(index));
    }

    std::vector<GumboTag> m_open;
    std::array<unsigned, GUMBO_TAG_LAST + 1> m_counts = {};
    size_t m_steps = 0;
};

bool isLetter(char c) { return (c >= 'a' && c <= 'z') || (c >= 'A' && c <= 'Z'); }

bool isBlank(char c) { return c == ' ' || c == '\n' || c == '\t' || c == '\r' || c == '\f'; }

// The place of the ">" that ends the tag, past ones in quoted values.
size_t endOfTag(std::string_view text, size_t at)
{
    // `value` holds after "=" and the blanks behind it, and a quote opens a value just there. So
    // an apostrophe in a name or a bare value doesn't swallow the text that follows.
    for (bool value = false; at < text.size() && text[at] != '>'; ++at) {
        const char c = text[at];
        if (value && (c == '"' || c == '\'')) {
            at = text.find(c, at + 1);
            if (at == text.npos)
                return text.size();
        }
        value = c == '=' || (value && isBlank(c));
    }
    return at;
}

// The place of the end tag with this name, in whatever case.
size_t endOfRawText(std::string_view text, size_t at, std::string_view name)
{
    const auto lower = [](char c) { return isLetter(c) ? char(c | 0x20) : c; };
    for (at = text.find("</", at); at != text.npos; at = text.find("</", at + 2)) {
        const auto found = text.substr(at + 2, name.size());
        if (std::equal(
                found.begin(), found.end(), name.begin(), name.end(), [&](char a, char b) { return lower(a) == lower(b); }))
            return at;
    }
    return text.size();
}

}

// True also when the searches cost too many steps, whatever the depth. Exactly `limit` open tags
// still pass: with a limit of 2, div and p give false, and a b within them gives true.
bool isHtmlDeeperThan(std::string_view text, size_t limit)
{
    constexpr size_t maxSteps = 200'000'000;
    OpenTags open;
    for (size_t at = text.find('<'); at != text.npos; at = text.find('<', at)) {
        ++at;
        if (text.substr(at, 3) == "!--") {
            // Searching from the first dash lets the shortest comment, whose two ends share their
            // dashes, end at once. Without an end, the comment takes the rest of the text.
            at = std::min(text.find("-->", at + 1), text.size());
            continue;
        }
        const bool isEnd = at < text.size() && text[at] == '/';
        at += isEnd;
        // A "<" before a blank or digit is text, and a doctype opens no level.
        if (at >= text.size() || !isLetter(text[at]))
            continue;
        const auto nameEnd = std::min(text.find_first_of(" \n\t\r\f/>", at), text.size());
        const auto name = text.substr(at, nameEnd - at);
        const auto tag = gumbo_tagn_enum(name.data(), unsigned(name.size()));
        at = endOfTag(text, nameEnd);
        // A slash before ">" closes a start tag just within SVG and MathML; elsewhere HTML ignores
        // it, and a div written so stays open. Raw tags never reach the stack, so their end tags
        // find nothing to close.
        if (isEnd)
            open.end(tag);
        else if (open.isInForeignContent() && at > 0 && text[at - 1] == '/')
            continue;
        else if (is(tag, Raw))
            at = endOfRawText(text, at, name);
        else
            open.start(tag);
        if (open.depth() > limit || open.steps() > maxSteps)
            return true;
    }
    return false;
}

}
