#include "screens/book/book_info_logic.h"

#include "base/events.h"
#include "books/book_export.h"
#include "books/book_on_read.h"
#include "books/book_utils.h"
#include "books/stored_book_props.h"
#include "store/book_dbm.h"
#include "store/dbm.h"
#include "ui/books/book_panel.h"
#include "ui/navigation/app_routes_observer.h"
#include "ui/navigation/get_navigation_ext.h"
#include "ui/navigation/navigator.h"
#include "ui/navigation/open_reader.h"
#include "ui/navigation/routes.h"

namespace reader {

namespace {

const auto speechRoute = QStringLiteral("/speech");

// A reader that shows the book goes on with this one.
void updateReader(const QString& bookUrl, const BookPtr& book)
{
    auto* reader = Logic::find<OpenReader>();
    if (reader && reader->book() && reader->book()->bookUrl == bookUrl)
        reader->setBook(book);
}

Task<> changeType(BookPtr book, qint64 type)
{
    book->type = type;
    co_await Dbm::book().update(book->bookUrl, {store::set<&BookFields::type>(type)});
    // It belongs to another screen now.
    AppRoutesObserver::removeRoute(QStringLiteral("/read3rd"));
}

}

void BookInfoLogic::onInit()
{
    if (const auto book = argument<BookPtr>().value_or(nullptr))
        m_book = book;
    setTag(m_book->bookUrl);
    m_hasExtra = parameter("hasExtra") == u"true"_qs;
    m_toc.onSelect = [this](const ChapterPtr& chapter) {
        // The sheet with the chapters.
        Navigator::shared().closeUntil([this](const Route& open) { return &open == route(); });
        GetNavigationExt::gotoRead(m_book, chapter->index);
    };
    m_toc.setBook(m_book);
}

void BookInfoLogic::onReady()
{
    run(load(this), QStringLiteral("loading a book's details"));
    follow<ShelfEvent>([this](const ShelfEvent& event) {
        if (event.bookUrls.isEmpty() || event.bookUrls.contains(m_book->bookUrl))
            run(adopt(this), QStringLiteral("following a book"));
    });
    follow<GroupEvent>([this](const GroupEvent&) { run(adopt(this), QStringLiteral("following a book")); });
    keep(BookOnRead::onToc([this](const QString& bookUrl) {
        if (bookUrl != m_book->bookUrl)
            return;
        m_toc.rebuild();
        emit changed();
    }));
}

void BookInfoLogic::setType(int type)
{
    if (type != m_book->type)
        run(changeType(m_book, type), QStringLiteral("changing a book's type"));
}

bool BookInfoLogic::hasSpeech() { return routes::exists(speechRoute); }

Actions BookInfoLogic::actions() const { return BookPanel::actions(m_book, m_book->shelf || m_hasExtra); }

void BookInfoLogic::moveToGroup() const { start(BookUtils::moveBookToGroup(m_book), QStringLiteral("moving a book")); }

void BookInfoLogic::changeSource() { start(takeOtherSource(this), QStringLiteral("changing a book's source")); }

void BookInfoLogic::read() const { GetNavigationExt::gotoRead(m_book); }

void BookInfoLogic::speak() const { Navigator::shared().open(speechRoute, book()); }

void BookInfoLogic::toggleShelf()
{
    const bool add = !m_book->shelf;
    run(BookUtils::shift(m_book, add), QStringLiteral("putting a book on the shelf or off it"));
}

void BookInfoLogic::searchAuthor() const
{
    if (!m_book->author.isEmpty())
        Navigator::shared().open(QStringLiteral("/result"), {}, {{"keyword", m_book->author}});
}

void BookInfoLogic::refresh()
{
    if (!m_book->chapters.isEmpty())
        return m_toc.onRefresh();
    // What failed may be tried again at once.
    start([](BookPtr book) -> Task<> { co_await BookOnRead::api_getChapters(book); }(m_book),
        QStringLiteral("loading the chapters"));
}

void BookInfoLogic::show(const BookPtr& book)
{
    m_book = book;
    setTag(book->bookUrl);
    m_toc.setBook(book);
    emit changed();
}

void BookInfoLogic::run(Task<> task, const QString& operation)
{
    start(
        [](QPointer<BookInfoLogic> self, Task<> task) -> Task<> {
            co_await task;
            if (self)
                emit self->changed();
        }(this, std::move(task)),
        operation);
}

Task<> BookInfoLogic::load(QPointer<BookInfoLogic> self)
{
    const BookPtr given = self->m_book;
    // A hit may be on the shelf already.
    const BookPtr stored = self->m_hasExtra ? nullptr : co_await Dbm::book().get(given->bookUrl);
    if (!self)
        co_return;
    if (stored) {
        stored->sourceWeight = given->sourceWeight;
        self->show(stored);
    }
    co_await adopt(self);
    if (self)
        co_await BookOnRead::api_getChapters(self->m_book);
}

Task<> BookInfoLogic::adopt(QPointer<BookInfoLogic> self)
{
    const BookPtr book = self->m_book;
    const BookPtr stored = co_await Dbm::book().get(book->bookUrl);
    // Fields that a load under way fills are left to it.
    book->shelf = stored && stored->shelf;
    if (stored) {
        book->group = stored->group;
        book->order = stored->order;
        book->name = stored->name;
        book->renamed = stored->renamed;
        book->customCoverUrl = stored->customCoverUrl;
        book->canUpdate = stored->canUpdate;
    }
    const BookGroupPtr group = book->shelf && book->group > 0 ? co_await BookProps::bookGroup(book) : nullptr;
    if (!self || self->m_book != book)
        co_return;
    self->m_group = group ? group->groupName : QString();
    emit self->changed();
}

Task<> BookInfoLogic::takeOtherSource(QPointer<BookInfoLogic> self)
{
    const QString oldUrl = self->m_book->bookUrl;
    const BookPtr next = co_await BookOnRead::changeSource(self->m_book);
    if (!next)
        co_return;
    updateReader(oldUrl, next);
    if (!self)
        co_return;
    self->show(next);
    co_await adopt(self);
    if (self)
        co_await BookOnRead::api_getChapters(next);
}

}
