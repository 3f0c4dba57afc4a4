/*
 * Turns a press on a page into a span of characters in one chapter's text and runs the menu's
 * actions on it. begin() fixes the chapter, the text in which offsets count and the first word;
 * extendTo() stretches the span around that word. Each change of the span goes through set(),
 * which tells both QML and the page marks. An empty span means that nothing is selected: page
 * turns, scrolling and a finished menu action all lead there, while the chapter and the shown text
 * stay as they were.
 */
#include "reader/read3rd_selection.h"

#include "base/screen.h"
#include "books/book_on_read.h"
#include "model/replace_rule.h"
#include "reader/reader3rd_logic.h"
#include "settings/prefs_other.h"
#include "settings/prefs_read_control.h"
#include "settings/prefs_read_layout.h"
#include "settings/trans.h"
#include "store/dbm.h"
#include "store/engine_dbm.h"
#include "ui/navigation/routes.h"

#include <QClipboard>
#include <QGuiApplication>
#include <QTextBoundaryFinder>
#include <QUrl>

namespace reader {

namespace {

// In "one two" offset 5 gives 4 to 7, and so does offset 4, which is a boundary already. The
// finder answers -1 when there is no further boundary; the two max calls then keep the start at 0
// or above and the end from falling before it.
TextSpan wordAt(const QString& text, qint64 offset)
{
    QTextBoundaryFinder finder(QTextBoundaryFinder::Word, text);
    finder.setPosition(offset);
    const qint64 start = finder.isAtBoundary() ? offset : finder.toPreviousBoundary();
    // The search backwards may have moved the finder, and the end must be looked for from the
    // offset again.
    finder.setPosition(offset);
    return {std::max<qint64>(start, 0), std::max<qint64>(finder.toNextBoundary(), start)};
}

// Signs such as & and # are encoded too, so a selected "a b&c" becomes "a%20b%26c" and stays one
// value within an address. The result is plain ASCII, which Latin-1 takes without loss.
QString encoded(const QString& text) { return QString::fromLatin1(QUrl::toPercentEncoding(text)); }

}

Read3rdSelection::Read3rdSelection(Reader3rdLogic& reader) : m_reader(reader)
{
    connect(&reader.flip, &FlipController::pageChanged, this, &Read3rdSelection::hideContextMenu);
    connect(&reader.flip, &FlipController::scrollingChanged, this, [this](bool isScrolling) {
        if (isScrolling)
            hideContextMenu();
    });
}

QString Read3rdSelection::chapterText() const
{
    return m_shownText.isEmpty() && m_chapter ? m_reader.content.textOf(*m_chapter) : m_shownText;
}

QString Read3rdSelection::text() const
{
    // The span may begin or end with blanks, so this can be shorter than the span, and even empty
    // while exists() is true.
    return exists() ? chapterText().mid(m_span.start, m_span.end - m_span.start).trimmed() : QString();
}

void Read3rdSelection::set(TextSpan span)
{
    // A pointer that moves about within the first word yields the same span again and causes no
    // repainting.
    if (span == m_span)
        return;
    m_span = span;
    emit changed();
    emit m_reader.marksChanged();
}

void Read3rdSelection::begin(const QString& chapter, int offset, const QString& shownText)
{
    if (PrefsReadLayout::disableMenu() || offset < 0)
        return;
    m_chapter = m_reader.content.chapterAt(BookOnRead::placeOf(*m_reader.book(), chapter));
    m_shownText = shownText;
    const QString text = chapterText();
    // An offset past the end is pulled back to the last character. An empty text gives -1, and the
    // selection stays as it was.
    qint64 place = std::min<qint64>(offset, text.size() - 1);
    // Beyond a paragraph's end its last word is meant.
    while (place >= 0 && text[place].isSpace())
        --place;
    if (place < 0)
        return;
    m_word = wordAt(text, place);
    set(m_word);
}

void Read3rdSelection::extendTo(int offset)
{
    // Measured from the pressed word and not from the present span, so that the selection also
    // shrinks: with a word at 4 to 7, offset 10 gives 4 to 10, and offset 2 after that gives 2 to
    // 7.
    if (exists() && offset >= 0)
        set({std::min<qint64>(m_word.start, offset), std::max<qint64>(m_word.end, offset)});
}

bool Read3rdSelection::covers(const QString& chapter, int offset) const
{
    return exists() && chapter == this->chapter() && from() <= offset && offset < to();
}

void Read3rdSelection::selectPage()
{
    const ReaderPageData& page = m_reader.curPage();
    // A page's start and end count in the chapter's own text. Where another text is shown they
    // would mean nothing, so all of that text is taken.
    m_chapter = m_reader.content.curChapter();
    set(m_shownText.isEmpty() ? TextSpan {page.start, page.end} : TextSpan {0, m_shownText.size()});
}

void Read3rdSelection::copy() const
{
    if (exists())
        QGuiApplication::clipboard()->setText(text());
}

void Read3rdSelection::hideContextMenu() { set({}); }

QStringList Read3rdSelection::actions() const
{
    QStringList keys;
    if (routes::exists(u"/mine/ruleEdit"_qs))
        keys.append(u"read_menu_purify"_qs);
    keys.append({u"read_menu_fts"_qs, u"read_menu_wiki"_qs, u"read_menu_web"_qs});
    return keys;
}

void Read3rdSelection::onMenuAction(const QString& key)
{
    // Taken before the span is cleared below; the tasks get copies and don't depend on the
    // selection any more.
    const QString selected = text();
    if (selected.isEmpty())
        return;
    if (key == u"read_menu_purify") {
        ReplaceRule rule = ReplaceRule::fromSelection(selected, m_reader.book());
        rule.scopeTitle = isInTitle();
        // The rule is a parameter and not a capture: a coroutine keeps its parameters in its own
        // frame, while captures would go with the lambda at the end of this statement.
        start(
            [](ReplaceRule rule) -> Task<> {
                co_await Screen::shared().open(u"/mine/ruleEdit"_qs, QVariant::fromValue(rule), {});
            }(rule),
            QStringLiteral("making a rule"));
    } else if (key == u"read_menu_fts") {
        searchBook(selected);
    } else if (key == u"read_menu_web") {
        start(search(selected), QStringLiteral("searching the web"));
    } else if (key == u"read_menu_wiki") {
        start(lookUp(selected), QStringLiteral("looking up a text"));
    } else {
        Screen::shared().toast(Trans::tr("common_unsupported"));
    }
    hideContextMenu();
}

bool Read3rdSelection::isInTitle() const
{
    if (!m_chapter || !m_shownText.isEmpty())
        return false;
    // Both ranges exclude their end: a title at 0 to 5 isn't touched by a selection of 5 to 9, but
    // it is by 4 to 9. With a shown text the offsets can't be compared with these lines, hence the
    // early answer above.
    return std::ranges::any_of(m_reader.content.splitChapter(*m_chapter), [this](const ReaderLine& line) {
        return line.scope != TextScope::content && line.range.start < m_span.end && m_span.start < line.range.end;
    });
}

// What is marked already isn't looked for again: the marks go.
void Read3rdSelection::searchBook(const QString& text)
{
    if (m_reader.ftsKeyword().contains(text))
        return m_reader.setFtsKeyword({});
    m_reader.panel.showSide(Read3rdPanel::Search);
    m_reader.fts.searchFor(text);
}

Task<> Read3rdSelection::search(QString text)
{
    const Site engine = co_await Dbm::engine().getDefault(PrefsOther::defaultEngine());
    // The engine's address has {query} where the words belong; "q={query}" becomes "q=a%20b" for
    // "a b".
    co_await Screen::shared().open(u"/web"_qs, {},
        {{u"url"_qs, QString(engine.url).replace(u"{query}"_qs, encoded(text))}, {u"title"_qs, engine.name},
            {u"transcode"_qs, u"true"_qs}});
}

Task<> Read3rdSelection::lookUp(QString text)
{
    co_await Screen::shared().open(u"/web"_qs, {},
        {{u"url"_qs, PrefsReadControl::encyclopedia() + encoded(text)}, {u"title"_qs, Trans::tr("read_menu_wiki")}});
}

}
