#include "ui/book_panel.h"

#include "ui/navigator.h"
#include "ui/toast.h"

#include "settings/trans.h"

namespace reader {

namespace {

QVariantMap action(const char* key, const char* symbol, const char* label = nullptr)
{
    return {{QStringLiteral("key"), QString::fromLatin1(key)},
        {QStringLiteral("label"), QString::fromLatin1(label ? label : key)},
        {QStringLiteral("symbol"), QString::fromLatin1(symbol)}};
}

bool isFinished(const Book& book)
{
    return book.canUpdate == 0 || (book.totalChapterNum > 0 && book.durChapterIndex >= book.totalChapterNum);
}

}

void BookPanel::open(const BookPtr& book)
{
    Navigator::shared().show(Route::Sheet, {QStringLiteral("Ui/BookPanel.qml"), {}, nullptr, std::make_unique<BookPanel>(book)});
}

QVariantList BookPanel::actions() const
{
    const bool pinned = m_book->order >= 1;
    const bool finished = isFinished(*m_book);
    QVariantList list {
        action("book_details", "info"),
        action("common_pin", pinned ? "vertical_align_bottom" : "vertical_align_top", pinned ? "common_unpin" : "common_pin"),
        action("book_speech", "play_circle"),
        action("shelf_update", "update"),
        action("book_markFinished", finished ? "mark_chat_unread" : "mark_chat_read",
            finished ? "book_markReading" : "book_markFinished"),
        action("book_rename", "drive_file_rename_outline"),
        action("book_cover", "photo_album"),
        action("shelf_moveTo", "drive_file_move"),
    };
    if (!m_book->shelf)
        list.append(action("shelf_shiftIn", "playlist_add"));
    list.append({
        action("book_cache", "cloud_download"),
        action("common_export", "outbound"),
        action("shelf_export", "share"),
        action("common_delete", "delete"),
    });
    return list;
}

void BookPanel::onAction(const QString& key) { Toast::show(Trans::tr(QStringLiteral("common_unsupported"))); }

}
