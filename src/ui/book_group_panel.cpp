/*
 * Opens a sheet for a book group and lists the actions that suit it. The list depends on the
 * group's id and on whether it is shown, and each entry is a map for the QML side.
 */
#include "ui/book_group_panel.h"

#include "ui/navigator.h"

namespace reader {

namespace {

// The key doubles as the label.
QVariantMap action(const char* key, const char* symbol, bool filled = false)
{
    return {{QStringLiteral("key"), QString::fromLatin1(key)}, {QStringLiteral("label"), QString::fromLatin1(key)},
        {QStringLiteral("symbol"), QString::fromLatin1(symbol)}, {QStringLiteral("filled"), filled}};
}

}

void BookGroupPanel::open(const BookGroupPtr& group)
{
    Navigator::shared().show(
        Route::Sheet, {QStringLiteral("Ui/BookGroupPanel.qml"), {}, nullptr, std::make_unique<BookGroupPanel>(group)});
}

QVariantList BookGroupPanel::actions() const
{
    const QVariantMap makeDefault = action("group_menu_default", "filter_center_focus");
    // Groups with an id below 1 can't be renamed, hidden or removed; being made the default is all
    // they offer.
    if (m_group->groupId < 1)
        return {makeDefault};
    QVariantList list {action("group_menu_rename", "drive_file_rename_outline")};
    // A hidden group isn't offered as the default.
    if (m_group->show)
        list.append(makeDefault);
    list.append(action("group_menu_cover", "photo_album"));
    list.append(m_group->show ? action("group_menu_hide", "eco") : action("group_menu_unhide", "eco", true));
    list.append(action("group_menu_remove", "delete"));
    return list;
}

void BookGroupPanel::onAction(const QString& key) { }

}
