/*
 * Ties the screens to the rest of the program in one function. It first keeps the QML types of
 * this library, then enters each route with its QML file and, for nearly all, the logic class
 * behind it. At the end it hands over two last tasks and fills hooks in the book services with
 * functions of screens and of the backup, so that those services can reach them without including
 * their headers. Nothing is opened here; the routes and hooks are there for later calls.
 */
#include "screens/pages.h"

#include "books/backup/sync_service.h"
#include "books/book_services.h"
#include "books/book_utils.h"
#include "rules/source_http.h"
#include "screens/account/avatar_logic.h"
#include "screens/account/deactivate_logic.h"
#include "screens/account/image_cropper_logic.h"
#include "screens/account/real_name_logic.h"
#include "screens/account/user_logic.h"
#include "screens/backup/backup_logic.h"
#include "screens/backup/storage_logic.h"
#include "screens/book/book_info_logic.h"
#include "screens/change/change_cover_logic.h"
#include "screens/change/change_source_logic.h"
#include "screens/change/more_book_logic.h"
#include "screens/discovery/discovery_logic.h"
#include "screens/duration/read_book_logic.h"
#include "screens/duration/read_books_logic.h"
#include "screens/duration/read_duration_logic.h"
#include "screens/duration/read_heatmap_logic.h"
#include "screens/group/group_logic.h"
#include "screens/group/select_image_logic.h"
#include "screens/home/home_logic.h"
#include "screens/maker/about_logic.h"
#include "screens/maker/change_log_logic.h"
#include "screens/maker/feedback_logic.h"
#include "screens/maker/licences_logic.h"
#include "screens/maker/markdown_logic.h"
#include "screens/maker/notice_logic.h"
#include "screens/maker/sponsor_logic.h"
#include "screens/mine/cache_book_logic.h"
#include "screens/mine/download_logic.h"
#include "screens/mine/entries_logic.h"
#include "screens/mine/my_logic.h"
#include "screens/mine/read_history_logic.h"
#include "screens/rss/rss_main_logic.h"
#include "screens/rss/rss_sort_logic.h"
#include "screens/rss/rss_source_logic.h"
#include "screens/rules/replace_rule_logic.h"
#include "screens/rules/rule_edit_logic.h"
#include "screens/rules/toc_rule_edit_logic.h"
#include "screens/rules/toc_rule_logic.h"
#include "screens/search/more_result_logic.h"
#include "screens/search/result_logic.h"
#include "screens/search/search_logic.h"
#include "screens/settings/app_icon_logic.h"
#include "screens/settings/language_logic.h"
#include "screens/settings/read_setting_logic.h"
#include "screens/settings/reader_font_logic.h"
#include "screens/settings/reader_image_logic.h"
#include "screens/settings/system_setting_logic.h"
#include "screens/shelf/shelf_logic.h"
#include "screens/sites/engine_logic.h"
#include "screens/sites/favorite_logic.h"
#include "screens/sites/history_logic.h"
#include "screens/sites/interceptor_logic.h"
#include "screens/source/choose_source_logic.h"
#include "screens/source/merge_source_logic.h"
#include "screens/source/rss_edit_logic.h"
#include "screens/source/source_debug_logic.h"
#include "screens/source/source_edit_logic.h"
#include "screens/source/source_logic.h"
#include "screens/speech/provider_edit_logic.h"
#include "screens/speech/role_edit_logic.h"
#include "screens/speech/roles_logic.h"
#include "screens/speech/tts_logic.h"
#include "screens/speech/voice_edit_logic.h"
#include "screens/speech/voices_logic.h"
#include "screens/transfer/qr_logic.h"
#include "screens/transfer/wlan_logic.h"
#include "speech/tts_service.h"
#include "ui/qml_module.h"
#include "ui/web/browser.h"
#include "ui/web/open_link.h"
#include "ui/web/webview_logic.h"
#include "ui/window/last_tasks.h"

// Made by the build.
void qml_register_types_Reader_Screens();

namespace reader {

void addScreens()
{
    // Naming the generated function makes this code refer to it, so a linker can't leave it out as
    // unused. It is declared above outside the namespace, since the build defines it there.
    ui::keepTypes(qml_register_types_Reader_Screens);
    using routes::add;
    // The class is the page's logic, the first text its route and the second its QML file. The
    // compiler checks the class only: a misspelt route or file shows up no sooner than at run
    // time. Other code names routes by the same literal text, so a route that is renamed here has
    // to be renamed there, too.
    add<HomeLogic>("/", "Screens/HomePage.qml");
    add<ShelfLogic>("/shelf", "Screens/ShelfPage.qml");
    add<DiscoveryLogic>("/discovery", "Screens/DiscoveryPage.qml");
    add<RssMainLogic>("/feed", "Screens/RssMainPage.qml");

    add<WlanLogic>("/wlan", "Screens/WlanPage.qml");
    add<QrLogic>("/qr", "Screens/QrPage.qml");
    add<SelectImageLogic>("/selectImage", "Screens/SelectImagePage.qml");
    add<MarkdownLogic>("/markdown", "Screens/MarkdownPage.qml");

    add<SearchLogic>("/search", "Screens/SearchPage.qml");
    add<ResultLogic>("/result", "Screens/ResultPage.qml");
    add<MoreResultLogic>("/resultMore", "Screens/MoreResultPage.qml");

    add<BookInfoLogic>("/book", "Screens/BookInfoPage.qml");
    add<ChangeSourceLogic>("/change", "Screens/ChangeSourcePage.qml");
    add<MoreBookLogic>("/changeMore", "Screens/MoreBookPage.qml");
    add<ChangeCoverLogic>("/changeCover", "Screens/ChangeCoverPage.qml");

    add<TtsLogic>("/speech", "Screens/TtsView.qml");
    // EntryCounts keeps the number of voices under this very route, and MyLogic asks for it by the
    // same text.
    add<VoicesLogic>("/speech/voice", "Screens/VoicesPage.qml");
    add<VoiceEditLogic>("/speech/voice/edit", "Screens/VoiceEditPage.qml");
    add<ProviderEditLogic>("/speech/provider", "Screens/ProviderEditPage.qml");
    add<RolesLogic>("/speech/roles", "Screens/RolesPage.qml");
    add<RoleEditLogic>("/speech/role", "Screens/RoleEditPage.qml");

    // Also a key in EntryCounts, and one of the two that MyLogic counts.
    add<SourceLogic>("/source", "Screens/SourcePage.qml");
    add<MergeSourceLogic>("/source/merge", "Screens/MergeSourcePage.qml");
    add<ChooseSourceLogic>("/source/choose", "Screens/ChooseSourcePage.qml");
    // This form serves the feeds' sources as well, under "/rssSource/edit" with RssEditLogic. A
    // change to the QML file has to suit both logic classes.
    add<SourceEditLogic>("/source/edit", "Screens/SourceFormPage.qml");
    add<SourceDebugLogic>("/source/debug", "Screens/SourceDebugPage.qml");

    // The list lies under "/mine", but its editor and the sorted view below don't. EntryCounts
    // uses this longer route as its key.
    add<RssSourceLogic>("/mine/rssSource", "Screens/RssSourcePage.qml");
    add<RssEditLogic>("/rssSource/edit", "Screens/SourceFormPage.qml");
    add<RssSortLogic>("/rssSort", "Screens/RssSortPage.qml");

    // MyLogic compares the current route with this text and with "/" to decide whether to load
    // again.
    add<MyLogic>("/mine", "Screens/MyPage.qml");
    // EntriesLogic looks for this text in its route events; if the two differed, its counts would
    // be loaded only once, at the start.
    add<EntriesLogic>("/mine/entries", "Screens/EntriesPage.qml");
    // MyLogic::openAccount() opens this route for a user whose owner is "reader"; others are led
    // to the sign-in.
    add<UserLogic>("/mine/user", "Screens/UserPage.qml");
    add<RealNameLogic>("/mine/user/realname", "Screens/RealNamePage.qml");
    add<DeactivateLogic>("/mine/user/deactivate", "Screens/DeactivatePage.qml");
    add<AvatarLogic>("/mine/avatar", "Screens/AvatarPage.qml");
    add<ImageCropperLogic>("/mine/imageCropper", "Screens/ImageCropperPage.qml");
    // This route and the next two are keys in EntryCounts, too, as are those of the replace rules,
    // contents rules, engines, favorites and history further down.
    add<CacheBookLogic>("/mine/cacheBook", "Screens/CacheBookPage.qml");
    add<DownloadLogic>("/mine/download", "Screens/DownloadPage.qml");
    add<ReadHistoryLogic>("/mine/read_history", "Screens/ReadHistoryPage.qml");
    add<ReadDurationLogic>("/mine/readDuration", "Screens/ReadDurationPage.qml");
    add<ReadBooksLogic>("/mine/readBooks", "Screens/ReadBooksPage.qml");
    add<ReadBookLogic>("/mine/readBook", "Screens/ReadBookPage.qml");
    add<ReadHeatmapLogic>("/mine/readHeatmap", "Screens/ReadHeatmapPage.qml");
    add<ReadSettingLogic>("/mine/read_setting", "Screens/ReadSettingPage.qml");
    add<ReaderFontLogic>("/mine/read_setting/font", "Screens/ReaderFontPage.qml");
    add<ReaderImageLogic>("/mine/image", "Screens/ReaderImagePage.qml");
    // Without a class in angle brackets the page is entered with no logic of its own; the search
    // settings and the default cover are entered in the same way.
    add("/mine/read_setting/tap_area", "Screens/TapAreaPage.qml");
    add<SystemSettingLogic>("/mine/system_setting", "Screens/SystemSettingPage.qml");
    // Route and file have different names here, so a search for one doesn't find the other.
    add("/mine/search_setting", "Screens/NetworkSettingPage.qml");
    add<ReplaceRuleLogic>("/mine/replaceRule", "Screens/ReplaceRulePage.qml");
    add<RuleEditLogic>("/mine/ruleEdit", "Screens/RuleEditPage.qml");
    add<TocRuleLogic>("/mine/txtTocRule", "Screens/TocRulePage.qml");
    add<TocRuleEditLogic>("/mine/txtTocRuleEdit", "Screens/TocRuleEditPage.qml");
    add<EngineLogic>("/mine/engine", "Screens/EnginePage.qml");
    add<FavoriteLogic>("/mine/favorite", "Screens/FavoritePage.qml");
    add<HistoryLogic>("/mine/history", "Screens/HistoryPage.qml");
    add<InterceptorLogic>("/mine/interceptor", "Screens/InterceptorPage.qml");
    add<BackupLogic>("/mine/backup", "Screens/BackupPage.qml");
    add<StorageLogic>("/mine/storage", "Screens/StoragePage.qml");
    // The function itself is passed, not its result, so entering the route doesn't settle the
    // answer. The same check guards the page of questions in EntriesLogic and the sharing in
    // MyLogic.
    add<NoticeLogic>("/mine/notice", "Screens/NoticePage.qml", makerAnswers);
    add<FeedbackLogic>("/mine/feedback", "Screens/FeedbackPage.qml", makerAnswers);
    add<ChangeLogLogic>("/mine/changeLog", "Screens/ChangeLogPage.qml", makerAnswers);
    add<LicencesLogic>("/mine/licences", "Screens/LicencesPage.qml");
    add<SponsorLogic>("/mine/sponsor", "Screens/SponsorPage.qml");
    add<AboutLogic>("/mine/about", "Screens/AboutPage.qml");
    add<LanguageLogic>("/mine/language", "Screens/LanguagePage.qml");
    add("/defaultCover", "Screens/DefaultCoverPage.qml");
    add<AppIconLogic>("/mine/app_icon", "Screens/AppIconPage.qml");

    // The one page here whose file comes from "Ui" instead of "Screens". RssArticleLogic::show()
    // opens it with the article's address and title and, where there is one, a page made from its
    // text.
    add<WebviewLogic>("/web", "Ui/WebviewPage.qml");

    LastTasks::add(QStringLiteral("forgetting the searches under way"), SourceHttp::forgetRuns);
    // finish() belongs to an object, so a lambda wraps it. The service is fetched when the task
    // runs, not while the routes are entered.
    LastTasks::add(QStringLiteral("ending the voice"), [] { return TtsService::shared().finish(); });
    // Assigned without a call: the function runs when the book code wants a group to be chosen.
    // Until this line has run, the hook doesn't lead to GroupLogic.
    BookUtils::chooseGroup = GroupLogic::choose;
    Browser::setup();
    // The same arrangement for choosing a range: the service keeps the function, and the screen's
    // logic supplies it.
    CacheBookService::chooseRange = CacheBookLogic::chooseRange;
    // The lambda fits a method of the shared sync service to a plain hook: it passes both
    // arguments on unchanged and returns what the method returns, so the caller can deal with the
    // outcome.
    BookServices::restoreZipFile
        = [](QString path, bool reinstall) { return SyncService::shared().restoreZipFile(path, reinstall); };
}

}
