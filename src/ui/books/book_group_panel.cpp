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

// The name of another group may have been stored since the menu opened, and the list was loaded anew.
void toggleName(BookGroupPtr group)
{
    while (group->successor)
        group = group->successor;
    group->flag = !group->flag;
}

Task<> changeCover(BookGroupPtr group)
{
    const QVariant cover = co_await Navigator::shared().open(QStringLiteral("/selectImage"), group->cover);
    if (cover.typeId() == QMetaType::QString)
        co_await Dbm::group().changeCover(group, cover.toString());
}

// A hidden group is no default one: the shelf would open with it, and new books would vanish in it.
Task<> toggleHidden(BookGroupPtr group)
{
    const bool hides = group->show;
    co_await Dbm::group().show(group->groupId, !hides);
    if (hides && PrefsOther::shelfGroup() == group->groupId)
        PrefsOther::shelfGroup.set(PresetGroup::all);
}

Task<> remove(BookGroupPtr group)
{
    const auto text = [](const char* key) { return Trans::tr(QString::fromLatin1(key)); };
    const auto answer = co_await Screen::shared().ask({text("common_confirmDelete"), text("group_menu_removeTips"),
        {{text("common_cancel")}, {text("common_confirm"), Question::Tone::danger}}});
    if (answer == 1)
        co_await Dbm::group().removeGroups({group->groupId});
}

}

void BookGroupPanel::open(const BookGroupPtr& group) { ActionPanel::open(actions(group)); }

Actions BookGroupPanel::actions(const BookGroupPtr& group)
{
    const Action asDefault("group_menu_default", "filter_center_focus", [group] { makeDefault(group); });
    if (group->groupId < 1)
        return {asDefault};
    Actions actions {{"group_menu_rename", "drive_file_rename_outline", [group] { toggleName(group); }}};
    if (group->show)
        actions.append(asDefault);
    actions.append({"group_menu_cover", "photo_album", [group] { return changeCover(group); }});
    Action hide(group->show ? "group_menu_hide" : "group_menu_unhide", "eco", [group] { return toggleHidden(group); });
    hide.filled = !group->show;
    actions.append(hide);
    actions.append({"group_menu_remove", "delete", [group] { return remove(group); }});
    return actions;
}

}
