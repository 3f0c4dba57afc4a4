#include "ui/books/book_group_panel.h"

#include "base/events.h"
#include "base/screen.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"
#include "store/book_group_dbm.h"
#include "store/dbm.h"
#include "ui/navigation/navigator.h"

namespace reader {

namespace {

QVariantMap action(const char* key, const char* symbol, bool filled = false)
{
    return {{"key", key}, {"label", key}, {"symbol", symbol}, {"filled", filled}};
}

// The sheet has closed: on top lies the list of groups, which hands the group to the shelf.
void makeDefault(const BookGroupPtr& group)
{
    if (!group->show)
        return;
    PrefsOther::shelfGroup.set(group->groupId);
    PrefsOther::defaultLastGroup.set(false);
    Event::bus().fire(ShelfEvent {});
    Navigator::shared().close(QVariant::fromValue(group));
}

Task<> changeCover(BookGroupPtr group)
{
    const QVariant cover = co_await Navigator::shared().open(QStringLiteral("/selectImage"), group->cover);
    if (cover.typeId() == QMetaType::QString)
        co_await Dbm::group().changeCover(group, cover.toString());
}

Task<> remove(BookGroupPtr group)
{
    const auto text = [](const char* key) { return Trans::tr(QString::fromLatin1(key)); };
    const auto answer = co_await Screen::shared().ask({text("common_confirmDelete"), text("group_menu_removeTips"),
        {{text("common_cancel")}, {text("common_confirm"), Question::Tone::danger}}});
    if (answer == 1)
        co_await Dbm::group().removeGroups({group->groupId});
}

Task<> show(BookGroupPtr group, bool visible)
{
    group->show = visible;
    co_await Dbm::group().update(group);
}

}

void BookGroupPanel::open(const BookGroupPtr& group)
{
    Navigator::shared().show(
        Route::Sheet, {QStringLiteral("Ui/ActionPanel.qml"), {}, nullptr, std::make_unique<BookGroupPanel>(group)});
}

QVariantList BookGroupPanel::actions() const
{
    const QVariantMap makeDefault = action("group_menu_default", "filter_center_focus");
    if (m_group->groupId < 1)
        return {makeDefault};
    QVariantList list {action("group_menu_rename", "drive_file_rename_outline")};
    if (m_group->show)
        list.append(makeDefault);
    list.append(action("group_menu_cover", "photo_album"));
    list.append(m_group->show ? action("group_menu_hide", "eco") : action("group_menu_unhide", "eco", true));
    list.append(action("group_menu_remove", "delete"));
    return list;
}

void BookGroupPanel::onAction(const QString& key)
{
    if (key == QLatin1String("group_menu_rename"))
        m_group->flag = !m_group->flag;
    else if (key == QLatin1String("group_menu_default"))
        makeDefault(m_group);
    else if (key == QLatin1String("group_menu_cover"))
        start(changeCover(m_group), key);
    else if (key == QLatin1String("group_menu_remove"))
        start(remove(m_group), key);
    else if (key == QLatin1String("group_menu_hide"))
        start(show(m_group, false), key);
    else if (key == QLatin1String("group_menu_unhide"))
        start(show(m_group, true), key);
}

}
