#include "books/book_export.h"

#include "base/archive.h"
#include "base/file_ext.h"
#include "base/regex.h"
#include "base/save_file.h"
#include "base/screen.h"
#include "books/book_on_read.h"
#include "books/cache_book_service.h"
#include "books/file_care.h"
#include "books/stored_book_props.h"
#include "settings/date_time_ext.h"
#include "settings/folder.h"
#include "settings/trans.h"
#include "store/chapter_dbm.h"
#include "store/dbm.h"

#include <QFileInfo>

namespace reader {

using namespace std::chrono_literals;

namespace {

QString tr(const char* key) { return Trans::tr(QString::fromLatin1(key)); }

void tellSuccess(const QString& what) { Screen::shared().toast(Trans::joined({what, tr("common_success")}), ToastKind::success); }
void tellFailure(const QString& what) { Screen::shared().toast(Trans::joined({what, tr("common_failure")}), ToastKind::error); }

// The names of books come from anywhere. File systems take 255 bytes.
QString fileNameOf(const BookFields& book)
{
    static const Regex unsafe(u"[/\\\\\\x00-\\x1f\\x7f]"_qs);
    return unsafe.replace(book.name, u"_"_qs).left(80);
}

QString serial() { return DateTimeExt::toSerialString(QDateTime::currentDateTime()); }

// Whether the user wants the book without the texts that were never loaded.
Task<bool> confirmMissing(BookPtr book, qint64 count)
{
    enum Answer { cancel, cache, goOn };
    const Question question {.title = tr("common_prompt"),
        .text = Trans::tr(QStringLiteral("common_exportUncached"), {{"m", QString::number(count)}}),
        .answers
        = {{tr("common_cancel"), Question::Tone::quiet}, {tr("book_cache")}, {tr("common_continue"), Question::Tone::danger}}};
    const auto answer = co_await Screen::shared().ask(question);
    if (answer == cache)
        co_await CacheBookService::shared().resume(book->bookUrl);
    co_return answer == goOn;
}

Task<QList<ChapterPtr>> chaptersOf(BookPtr book)
{
    if (book->chapters.isEmpty())
        book->chapters = co_await Dbm::chapter().gets(book->bookUrl);
    co_return QList<ChapterPtr>(book->chapters);
}

Task<QByteArray> textOf(BookPtr book)
{
    QByteArray text;
    for (const ChapterPtr& original : co_await chaptersOf(book)) {
        // A copy, so that the book doesn't hold all its texts from now on.
        const auto chapter = std::make_shared<Chapter>(ChapterFields(*original));
        chapter->content = original->content;
        chapter->pureTitle = original->pureTitle;
        chapter->pureContent = original->pureContent;
        co_await BookOnRead::api_getChapterContent(book, chapter, true);
        text += (chapter->showTitle() + u"\n\n"_qs + chapter->showContent() + u"\n\n"_qs).toUtf8();
    }
    co_return text;
}

// Gives the names in the zip, without their extension.
Task<QStringList> writeBooks(QList<BookPtr> books, QString zip)
{
    QStringList names;
    QList<ZipFile> files;
    for (const BookPtr& book : books) {
        const QString plain = fileNameOf(*book);
        QString name = plain;
        for (int number = 2; names.contains(name); ++number)
            name = plain + u" (%1)"_qs.arg(number);
        const QString path = Folder::temp().filePath(name + u".txt"_qs);
        if (co_await BookOnRead::saveTo(book, path)) {
            names.append(name);
            files.append({path, name + u".txt"_qs});
        }
    }
    std::exception_ptr failure;
    try {
        if (!files.isEmpty())
            co_await runOnPool([zip, files] { writeZip(zip, files); });
    } catch (...) {
        failure = std::current_exception();
    }
    for (const ZipFile& file : files)
        co_await FileExt::deleteWithoutException(file.path);
    if (failure)
        std::rethrow_exception(failure);
    co_return names;
}

}

Task<> BookOnRead::export_(BookPtr book)
{
    const QList<ChapterPtr> chapters = co_await chaptersOf(book);
    if (chapters.isEmpty()) {
        Screen::shared().toast(tr("common_exportEmpty"));
        co_return;
    }
    const auto missing = std::ranges::count_if(chapters, [](const ChapterPtr& chapter) { return chapter->isGain < 1; });
    if (missing > 0 && !co_await confirmMissing(book, missing))
        co_return;

    auto busy = Screen::shared().busy();
    const QString what = Trans::joined({tr("common_export"), tr("book_title")});
    const QString path = Folder::temp().filePath(fileNameOf(*book) + u".txt"_qs);
    const bool isWritten = co_await saveTo(book, path);
    busy.reset();
    if (!isWritten)
        tellFailure(what);
    else if (co_await shareFile(path))
        tellSuccess(what);
}

Task<bool> BookOnRead::saveTo(BookPtr book, QString path)
{
    try {
        const QByteArray text = co_await textOf(book);
        co_await runOnPool([path, text] { saveFile(path, text); });
        co_return true;
    } catch (...) {
        qWarning().noquote() << "writing" << book->name + ':' << currentErrorText();
        co_return false;
    }
}

Task<> BookOnRead::shareList(QList<BookPtr> books)
{
    if (books.isEmpty()) {
        Screen::shared().toast(tr("shelf_exportTips"));
        co_return;
    }
    auto busy = Screen::shared().busy();
    const QString path = Folder::temp().filePath(tr("import_type_bookList") + '-' + serial() + u".json"_qs);
    try {
        QList<BookFields> rows;
        for (const BookPtr& book : books) {
            co_await BookProps::getBookSource(book);
            rows.append(*book);
            co_await roundRobin();
        }
        co_await runOnPool([rows, path] {
            Json list = Json::array();
            for (const BookFields& row : rows)
                list.push_back(Json {{"book", row.toShareJson()}});
            saveFile(path, toUtf8(Json {{"bookList", list}}));
        });
    } catch (...) {
        qWarning().noquote() << "sharing books:" << currentErrorText();
        tellFailure(tr("shelf_export"));
        co_return;
    }
    busy.reset();
    if (co_await shareFile(path))
        tellSuccess(tr("shelf_export"));
}

Task<QStringList> BookOnRead::exports(QList<BookPtr> books)
{
    const Question question {.title = tr("common_prompt"),
        .text = tr("shelf_exportWarning"),
        .answers = {{tr("common_cancel")}, {tr("common_continue"), Question::Tone::danger}}};
    if (co_await Screen::shared().ask(question) != 1)
        co_return {};

    auto busy = Screen::shared().busy();
    co_await sleepFor(1s);
    const QString zip = QDir(FsEntities::tempPath()).filePath(u"books-"_qs + serial() + u".zip"_qs);
    QStringList names;
    try {
        names = co_await writeBooks(books, zip);
    } catch (...) {
        qWarning().noquote() << "exporting books:" << currentErrorText();
    }
    busy.reset();
    if (names.isEmpty()) {
        tellFailure(tr("shelf_exportFile"));
        co_return {};
    }
    if (!co_await shareFile(zip))
        co_return {};
    tellSuccess(Trans::joined({tr("shelf_exportFile"), '"' + names.join(u'、') + '"'}));
    co_return names;
}

}
