/*
 * Writes events as text, and carries a choice of groups over a rename. Each toString lists its
 * fields by hand and turns values into text with the overloads of text(); format() then puts the
 * parts together. A new field therefore shows up in the log once its toString lists it.
 */
#include "base/events.h"

#include "base/enum_names.h"
#include "base/json.h"

namespace reader {

namespace {

QString text(const QString& value) { return value; }
// Entries stand bare between the brackets: none give "[]", and a comma within one looks like a
// separator.
QString text(const QStringList& value) { return u'[' + value.join(", ") + u']'; }
// A string literal would end up here, because a pointer converts to bool sooner than to QString;
// hand over a QString.
QString text(bool value) { return value ? "true" : "false"; }
QString text(double value) { return toText(Json(value)); }
QString text(int value) { return QString::number(value); }
QString text(SiteType value) { return "SiteType." + enumName(value); }
QString text(ImportType value) { return "ImportType." + enumName(value); }
QString text(AppLifecycleState value) { return "AppLifecycleState." + enumName(value); }
// Stands below the overloads, which it must see already to find the one for int or QString.
template <typename T> QString text(const std::optional<T>& value) { return value ? text(*value) : QStringLiteral("null"); }

struct Field {
    const char* name;
    QString value;
};

// One book gives "ShelfEvent{bookUrls: [a]}", no fields give "GroupEvent{}".
QString format(const char* type, std::initializer_list<Field> fields = {})
{
    QStringList entries;
    for (const auto& field : fields)
        entries.append(QLatin1StringView(field.name) + ": " + field.value);
    return QLatin1StringView(type) + u'{' + entries.join(", ") + u'}';
}

}

// With the old names A and B, the new name C and the choice A, X, B the result is C, X: the order
// stays, and names that now coincide appear once.
QStringList SourceGroupEvent::renamedIn(const QStringList& chosen) const
{
    QStringList renamed;
    for (const QString& group : chosen) {
        const QString now = oldNames.contains(group) ? name : group;
        // An empty new name drops the groups that had a name. An entry that was empty before, for
        // sources without a group, stays.
        if (!(now.isEmpty() && !group.isEmpty()) && !renamed.contains(now))
            renamed.append(now);
    }
    return renamed;
}

QString toString(const ShelfEvent& event) { return format("ShelfEvent", {{"bookUrls", text(event.bookUrls)}}); }
QString toString(const ChaptersEvent& event) { return format("ChaptersEvent", {{"bookUrl", text(event.bookUrl)}}); }
QString toString(const GroupEvent&) { return format("GroupEvent"); }
QString toString(const SourceEvent& event) { return format("SourceEvent", {{"updateExplore", text(event.updateExplore)}}); }
QString toString(const SiteEvent& event) { return format("SiteEvent", {{"type", text(event.type)}}); }
QString toString(const RssSourceEvent&) { return format("RssSourceEvent"); }
QString toString(const SourceGroupEvent& event)
{
    return format(
        "SourceGroupEvent", {{"areFeeds", text(event.areFeeds)}, {"oldNames", text(event.oldNames)}, {"name", text(event.name)}});
}
QString toString(const ReplaceRuleEvent&) { return format("ReplaceRuleEvent"); }
QString toString(const TxtTocRuleEvent&) { return format("TxtTocRuleEvent"); }
QString toString(const RoleRuleEvent&) { return format("RoleRuleEvent"); }
QString toString(const BookmarkEvent&) { return format("BookmarkEvent"); }
QString toString(const CacheBookEvent&) { return format("CacheBookEvent"); }
QString toString(const DownTaskEvent&) { return format("DownTaskEvent"); }
QString toString(const VoiceEvent&) { return format("VoiceEvent"); }
QString toString(const DataChangeEvent& event) { return format("DataChangeEvent", {{"entityTypes", text(event.entityTypes)}}); }
QString toString(const ReadEvent& event)
{
    return format("ReadEvent",
        {{"boolUrl", event.boolUrl}, {"chapterUrls", text(event.chapterUrls)}, {"read", text(event.read)},
            {"gain", text(event.gain)}});
}
QString toString(const TtsEvent& event) { return format("TtsEvent", {{"url", event.url}, {"progress", text(event.progress)}}); }
QString toString(const FileEvent& event) { return format("FileEvent", {{"path", text(event.path)}, {"data", text(event.data)}}); }
QString toString(const AppLifeEvent& event) { return format("AppLifeEvent", {{"state", text(event.state)}}); }
QString toString(const ThemeEvent&) { return format("ThemeEvent"); }
QString toString(const LoginSuccessEvent& event) { return format("LoginSuccessEvent", {{"userId", event.userId}}); }

}
