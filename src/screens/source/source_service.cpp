/*
 * Keeps the one list of book sources and offers what can be done with it. Words and groups set in
 * m_scope ask m_reload for new rows, and load() turns the current query into the rows of m_list. A
 * row holds only a part of its source, so editing, login and export read the whole record from the
 * store first. Changes go to the store before the list, and the two jobs, m_check and m_speedTest,
 * report through progressChanged and actionsChanged.
 */
#include "screens/source/source_service.h"

#include "model/source_ext.h"
#include "rules/source_analyze.h"
#include "settings/ask_to_delete.h"
#include "settings/trans.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"
#include "ui/dialogs/import_dialog.h"
#include "ui/groups/common_group_logic.h"
#include "ui/navigation/navigator.h"
#include "ui/web/open_link.h"

#include <algorithm>

namespace reader {

namespace {

QList<FilterGroup> filters()
{
    // The second text of each entry is a condition or an order for the store, so its column names
    // have to match those there. Conditions may overlap: weight -6 fits source_unresponsive and
    // also source_debugging_invalid, which takes what is below 0.
    return {
        {"source_status", {},
            {
                {"source_enabled", "enabled == 1"},
                {"source_disabled", "enabled == 0"},
                {"source_unresponsive", "weight == -6"},
                {"source_undetected", "weight == 0"},
                {"source_debugging_invalid", "weight < 0"},
                {"source_debugging_slow", "weight == 2"},
                {"source_debugging_statistic_normal", "weight == 1"},
                {"source_explore", "enabled_explore == 1"},
                {"source_noExplore", "enabled_explore == 0"},
            }},
        {"source_type_title", {},
            {
                {"book_types_type_0", "book_source_type == 0"},
                {"book_types_type_1", "book_source_type == 1"},
                {"book_types_type_2", "book_source_type == 2"},
                {"book_types_type_3", "book_source_type == 3"},
            }},
        {"source_sort", {},
            {
                {"source_sortName", R"(sort:"book_source_name")"},
                {"source_sortUrl", R"(sort:"book_source_url")"},
                {"source_sortSpeed", R"(sort:"respond_time")"},
                {"source_sortEnabled", R"(sort desc:"enabled")"},
            }},
    };
}

// The list holds only what it shows.
Task<> openWhole(QString route, QString url)
{
    if (const BookSourcePtr source = co_await Dbm::bookSource().get(url))
        Navigator::shared().open(route, QVariant::fromValue(source));
}

Task<> login(QString url, QString page)
{
    if (const BookSourcePtr source = co_await Dbm::bookSource().get(url))
        co_await openLogin(source, page, source->bookSourceName);
}

Task<> browse(QString url)
{
    const BookSourcePtr source = co_await Dbm::bookSource().get(url);
    // A missing source doesn't stop this one: the page is opened by its address, with an empty
    // title.
    const QString name = source ? source->bookSourceName : QString();
    co_await openPageFor(source, {{"url", url}, {"title", name}, {"transcode", "true"}}, true);
}

std::function<Task<>()> opener(const char* route, const QString& url)
{
    // The route is kept as a bare pointer, so it has to be a literal; the address is copied.
    return [route, url] { return openWhole(QString::fromLatin1(route), url); };
}

Json toJson(const QList<BookSourceFields>& sources)
{
    Json list = Json::array();
    for (const BookSourceFields& source : sources)
        list.push_back(source.toJson());
    return list;
}

}

SourceService& SourceService::shared()
{
    // The service's jobs end with the process.
    static auto* service = new SourceService;
    return *service;
}

SourceService::SourceService() : m_scope(SourceScope::Of::books, filters(), m_reload)
{
    connect(&m_check, &SourceCheck::removed, this, [this](const QString& url) { m_list.deselect({url}); });
    connect(&m_speedTest, &SpeedTest::finished, this, [this] {
        if (m_isShown)
            Screen::shared().toast(Trans::tr("source_measured"));
    });
    // Generic, because connect() needs the signal of the job's own type. actionsChanged matters as
    // bulkActions() builds icons and busy marks from the state of both jobs.
    const auto followJob = [this](auto& job) {
        using Job = std::remove_reference_t<decltype(job)>;
        connect(&job, &Job::changed, this, &SourceService::progressChanged);
        connect(&job, &Job::changed, &m_editor, &ListEditor::actionsChanged);
    };
    followJob(m_check);
    followJob(m_speedTest);
}

PageTask<> SourceService::load()
{
    // A copy, because the scope may change during the wait: the rows are judged by the query that
    // fetched them.
    const SourceScope::Query query = m_scope.query();
    const auto sources = co_await Dbm::bookSource().getFaces(query.filters, query.groups, query.keyword);
    // An empty list may come from a chosen group that no longer exists. Dropping it asks for
    // another load, so this one ends without showing its result. If the chosen groups are all
    // known, the empty list stands.
    if (sources.isEmpty() && !query.groups.isEmpty() && m_scope.dropGroupsBut(co_await Dbm::bookSource().getGroups()))
        co_return;
    // A test moves many at once, while the user looks on; and other tiles cost more than other contents.
    m_list.setRecords(sources, true);
    // Unless something hides them, those that aren't listed are gone.
    if (query == SourceScope::Query())
        m_list.deselectUnlisted();
}

void SourceService::setShown(bool shown)
{
    m_isShown = shown;
    // Cleared before the reload, which then reads the query without it. Words and groups stay for
    // the next visit, as the service outlives the page.
    if (!shown)
        m_scope.filter()->clear();
    m_reload.now();
}

Actions SourceService::menu()
{
    return {
        {"source_create", "add_circle", [] { Navigator::shared().open(QStringLiteral("/source/edit")); }},
        {"source_group", "folder_open", [this] { return m_scope.chooseGroups(); }},
        {"source_detectUndo", "troubleshoot", [this] { return checkUnknown(); }},
        {"source_merge_commit", "join", [] { Navigator::shared().open(QStringLiteral("/source/merge")); }},
        {"common_import", "download", [] { ImportDialog::open({ImportType::source}); }},
        {"common_help", "help",
            [] {
                return ImportDialog::showHelpDialog(Trans::tr("common_resourceTips", {{"m", Trans::tr("import_type_source")}}));
            }},
    };
}

Actions SourceService::actions(const QString& url)
{
    const int row = m_list.rowOf(url);
    if (row < 0)
        return {};
    // Copied, because the actions run later, when the row may have moved or changed. They do what
    // their label said: one made as common_pin pins, whatever the weight is by then.
    const SourceFace source = m_list.records()[row];
    const bool isPinned = source.weight == kPinnedWeight;
    return {
        {isPinned ? "common_unpin" : "common_pin", "keep",
            [=, this] {
                return changeOne(url, Dbm::bookSource().pin(url, !isPinned),
                    [=](SourceFace& face) { face.weight = isPinned ? 2 : kPinnedWeight; });
            }},
        {"source_toLogin", "login", [=] { return login(url, source.loginUrl); }, !source.loginUrl.isEmpty()},
        {"common_edit", "edit", opener("/source/edit", url)},
        {"common_explore", "travel_explore", [=] { return browse(url); }},
        {"source_debug", "bug_report", opener("/source/debug", url)},
        {source.enabledExplore ? "source_disableDiscovery" : "source_enableDiscovery",
            source.enabledExplore ? "explore_off" : "explore",
            [=, this] {
                return changeOne(url, Dbm::bookSource().toggleExplore(url, !source.enabledExplore),
                    [=](SourceFace& face) { face.enabledExplore = !source.enabledExplore; });
            }},
        {"common_delete", "delete", [this, url] { return remove({url}); }},
    };
}

Actions SourceService::bulkActions()
{
    const bool any = m_list.selectedCount() > 0;
    // Asks the listed rows only; selected ones that a filter hides have no say. One disabled
    // source among three selected makes enabled false, so the button offers common_enable and
    // switches all three on. With nothing selected the answer is true, but then the button is off.
    const auto areAll = [this](auto flag) {
        return std::ranges::all_of(
            m_list.records(), [&](const SourceFace& source) { return !m_list.isSelected(source) || std::invoke(flag, source); });
    };
    const bool enabled = areAll(&SourceFace::enabled);
    const bool explores = areAll(&SourceFace::enabledExplore);
    const auto change = [this](auto write, bool value) {
        return [this, write, value] {
            return changeSelected([write, value](const QStringList& urls) { return (Dbm::bookSource().*write)(urls, value); });
        };
    };
    const bool measures = m_speedTest.isRunning();
    const bool checks = m_check.isRunning();
    Actions actions {
        {"common_delete", "delete", [this] { return removeSelected(); }, any},
        {enabled ? "common_disable" : "common_enable", enabled ? "comments_disabled" : "comment",
            change(&BookSourceDbm::toggleMulti, !enabled), any},
        {explores ? "source_disableDiscovery" : "source_enableDiscovery", explores ? "explore_off" : "explore",
            change(&BookSourceDbm::toggleMultiExplore, !explores), any},
        {"source_inspect", "speed",
            [this] {
                // Asked again on the click, since the test may have ended after the actions were
                // made.
                if (m_speedTest.isRunning())
                    m_speedTest.stop();
                else
                    m_speedTest.begin(m_list.selectedKeys());
            },
            any || measures},
        {"source_detect", checks ? "pause" : "play_arrow",
            [this] {
                if (m_check.isRunning())
                    m_check.pause();
                else
                    startForUser(m_check.add(m_check.untested(m_list.selectedKeys())), QStringLiteral("source_detect"));
            }},
        {"shelf_moveTo", "drive_file_move", [this] { return moveSelected(); }, any},
        {"common_export", "upload", [this] { return exportSelected(); }, any},
    };
    // Places count from 0 in the list above: 3 is source_inspect, 4 is source_detect. A new entry
    // before them would move both.
    actions[3].busy = measures;
    actions[4].busy = checks;
    if (m_check.isOpen())
        actions.insert(5, {"source_terminate", "stop", [this] { m_check.terminate(); }});
    return actions;
}

QStringList SourceService::urlsWhere(const std::function<bool(qint64 weight)>& fits) const
{
    // Looks at the loaded rows only, so a search or filter also narrows what checkAll() and its
    // kin take.
    QStringList urls;
    for (const SourceFace& source : m_list.records()) {
        if (fits(source.weight))
            urls.append(source.url);
    }
    return urls;
}

Task<> SourceService::checkAll()
{
    return m_check.add(urlsWhere([](qint64) { return true; }));
}

Task<> SourceService::checkUnknown()
{
    return m_check.add(urlsWhere([](qint64 weight) { return weight == 0; }));
}

Task<> SourceService::checkInvalid()
{
    // Takes the untested weight 0 as well as the negative ones; 1 and above stay out.
    return m_check.add(urlsWhere([](qint64 weight) { return weight < 1; }));
}

void SourceService::openCheck() { startForUser(askForCheck(), QStringLiteral("source_detect")); }

Task<> SourceService::askForCheck()
{
    using Tone = Question::Tone;
    Question question {Trans::tr("source_debugging_dialog_title"), u"　　"_qs + Trans::tr("source_debugging_dialog_content"),
        {{Trans::tr("source_debugging_dialog_undetected")}, {Trans::tr("source_debugging_dialog_invalid"), Tone::quiet},
            {Trans::tr("source_debugging_dialog_all"), Tone::quiet}}};
    question.large = true;
    // Remembered, because the check may end while the question is open. Without an open check,
    // Close is answer 3; with one, terminating is 3 and Close is 4. The last test below needs this
    // to tell the two apart.
    const bool canTerminate = m_check.isOpen();
    if (canTerminate)
        question.answers.append({Trans::tr("source_terminate"), Tone::danger});
    question.answers.append({Trans::tr("common_close"), Tone::quiet});
    const std::optional<int> answer = co_await Screen::shared().ask(question);
    if (answer == 0)
        co_await checkUnknown();
    else if (answer == 1)
        co_await checkInvalid();
    else if (answer == 2)
        co_await checkAll();
    else if (answer == 3 && canTerminate)
        m_check.terminate();
}

Task<> SourceService::changeSelected(Change change)
{
    const auto busy = Screen::shared().busy();
    co_await change(m_list.selectedKeys());
    if (m_isShown)
        Screen::shared().toast(Trans::tr("common_completed"));
}

Task<> SourceService::changeOne(QString url, Task<qint64> write, std::function<void(SourceFace&)> change)
{
    // The row follows only when the store reports a changed record, so the list doesn't show what
    // wasn't stored.
    if (co_await write > 0)
        m_list.change(url, change);
}

Task<> SourceService::removeSelected()
{
    // Taken before the question, so that what is deleted is what the user was asked about, even if
    // the selection changes meanwhile. The keys that changeSelected() passes are ignored for that
    // reason.
    const QStringList urls = m_list.selectedKeys();
    if (co_await askToDelete(urls.size()))
        co_await changeSelected([=, this](const QStringList&) { return remove(urls); });
}

Task<qint64> SourceService::remove(QStringList urls)
{
    // The store comes first: if it throws, the jobs, the selection and the list stay as they are.
    const qint64 removed = co_await Dbm::bookSource().removeIds(urls);
    m_check.withdraw(urls);
    m_speedTest.withdraw(urls);
    // Rows that leave this list stay selected otherwise, and later bulk actions would still name
    // them.
    m_list.deselect(urls);
    const QSet<QString> gone(urls.begin(), urls.end());
    QList<SourceFace> left = m_list.records();
    left.removeIf([&](const SourceFace& source) { return gone.contains(source.url); });
    m_list.setRecords(left, true);
    co_return removed;
}

Task<> SourceService::exportSelected()
{
    auto busy = Screen::shared().busy();
    // Thousands of sources take longer to free than a frame: the pool takes them.
    const auto sources = std::make_shared<QList<BookSourceFields>>(co_await Dbm::bookSource().getAllOf(m_list.selectedKeys()));
    // Ends the busy mark after the reading; exportRecords() runs without it.
    busy.reset();
    // std::exchange empties the shared list, so the function gives the sources once; a second call
    // would make an empty array.
    co_await exportRecords([sources] { return toJson(std::exchange(*sources, {})); }, QStringLiteral("import_type_source"),
        QStringLiteral("home_source"));
}

Task<> SourceService::moveSelected()
{
    // Taken before the group is picked, so the move and the deselecting work on the same sources.
    const QStringList urls = m_list.selectedKeys();
    const auto group = co_await CommonGroupLogic::pick(CommonGroupAdapter::sources());
    if (!group)
        co_return;
    const auto busy = Screen::shared().busy();
    co_await Dbm::bookSource().moveTo(urls, *group);
    m_list.deselect(urls);
}

}
