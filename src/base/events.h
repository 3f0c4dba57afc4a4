// The events of the bus. Most carry nothing, or just what tells a follower whether it is concerned.
// Each has a text form for the log: its name, then its fields in braces.
#pragma once

#include "base/enums.h"
#include "base/event_bus.h"

#include <QString>
#include <QStringList>

#include <optional>

namespace reader {

// Books changed; no URLs when a change touches many books at once.
struct ShelfEvent {
    QStringList bookUrls;
};
// The library has another list of the chapters of a book from the web. Files tell of theirs with an EditionEvent.
struct ChaptersEvent {
    QString bookUrl;
};
struct GroupEvent { };
struct SourceEvent {
    // The sources' discovery entries may have changed too.
    bool updateExplore = false;
};
struct SiteEvent {
    SiteType type;
};
struct RssSourceEvent { };
// Groups of book sources, or of feeds, have another name now; none: they are gone.
struct SourceGroupEvent {
    bool areFeeds = false;
    QStringList oldNames;
    QString name;

    // The chosen groups, with the empty text for sources without one.
    QStringList renamedIn(const QStringList& chosen) const;
};
struct ReplaceRuleEvent { };
struct TxtTocRuleEvent { };
struct RoleRuleEvent { };
struct BookmarkEvent { };
struct CacheBookEvent { };
struct DownTaskEvent { };
struct VoiceEvent { };
struct DataChangeEvent {
    // "search_keyword", "webdav_item", "speech_record" or "tts_provider".
    QStringList entityTypes;
};
struct ReadEvent {
    // The book's URL. The odd name is the one that logs have always shown.
    QString boolUrl;
    QStringList chapterUrls;
    // 1 marked, 0 mark cleared, none: not reported.
    std::optional<int> read;
    std::optional<int> gain;
};
struct TtsEvent {
    // Empty when playback has stopped; `progress` is -1 then, else 0 to 1 within the chapter.
    QString url;
    double progress = -1;
};
struct FileEvent {
    std::optional<QString> path;
    ImportType data;
};
struct AppLifeEvent {
    AppLifecycleState state;
};
struct ThemeEvent { };
struct LoginSuccessEvent {
    QString userId;
};

QString toString(const ShelfEvent& event);
QString toString(const ChaptersEvent& event);
QString toString(const GroupEvent& event);
QString toString(const SourceEvent& event);
QString toString(const SiteEvent& event);
QString toString(const RssSourceEvent& event);
QString toString(const SourceGroupEvent& event);
QString toString(const ReplaceRuleEvent& event);
QString toString(const TxtTocRuleEvent& event);
QString toString(const RoleRuleEvent& event);
QString toString(const BookmarkEvent& event);
QString toString(const CacheBookEvent& event);
QString toString(const DownTaskEvent& event);
QString toString(const VoiceEvent& event);
QString toString(const DataChangeEvent& event);
QString toString(const ReadEvent& event);
QString toString(const TtsEvent& event);
QString toString(const FileEvent& event);
QString toString(const AppLifeEvent& event);
QString toString(const ThemeEvent& event);
QString toString(const LoginSuccessEvent& event);

}
