/*
 * Groups the sources by host, lays the groups of two or more end to end in one list, and lets the
 * selection in that list say which of them stay. load() fills m_groups and the list from the same
 * data, and lines() computes its row numbers from m_groups, so both must keep the same order. The
 * rules replace the whole selection, and confirm() deletes what is left unselected and then loads
 * again.
 */
#include "screens/source/merge_source_logic.h"

#include "base/uri.h"
#include "base/user_action.h"
#include "rules/source_analyze.h"
#include "settings/trans.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"

#include <QMap>

#include <algorithm>

namespace reader {

namespace {

QString hostOf(const SourceFace& source) { return UriExt::parseX(source.url).host(); }

// The sources of each website together, in the order of their hosts.
QList<QList<SourceFace>> duplicates(const QList<SourceFace>& sources)
{
    // The map sorts by host, while each group keeps the order in which the sources were read. That
    // order decides which source counts as the first.
    QMap<QString, QList<SourceFace>> byHost;
    for (const SourceFace& source : sources)
        byHost[hostOf(source)].append(source);
    QList<QList<SourceFace>> groups = byHost.values();
    // What remains has at least two sources, so group.first() and the minimum in keepBest() always
    // exist.
    groups.removeIf([](const QList<SourceFace>& group) { return group.size() < 2; });
    return groups;
}

// What was never measured may be fast, but it may also be dead.
qint64 slowness(const SourceFace& source) { return source.respondTime == 0 ? kUnreachableTime - 1 : source.respondTime; }

}

MergeSourceLogic::MergeSourceLogic()
{
    m_editor.setActive(true);
    // The statistic depends on the selected and on the total count, so a change of either has to
    // announce it.
    connect(&m_list, &RecordModel::selectionChanged, this, &MergeSourceLogic::changed);
    connect(&m_list, &RecordModel::countChanged, this, &MergeSourceLogic::changed);
}

PageTask<> MergeSourceLogic::load()
{
    const Sources sources = co_await Dbm::bookSource().getFaces();
    m_groups = co_await runOnPool([sources] { return duplicates(sources); });
    Sources listed;
    for (const Sources& group : std::as_const(m_groups))
        listed += group;
    m_list.setRecords(listed);
    emit loaded();
    // With the same rank for all, the first source of each website is selected to begin with.
    keepBest([](const SourceFace&) { return 0; });
}

QVariantList MergeSourceLogic::lines() const
{
    QVariantList lines;
    qsizetype first = 0;
    for (const Sources& group : m_groups) {
        // Five sources in two columns give lines with counts 2, 2 and 1, starting at rows 0, 2 and
        // 4; the next group starts at row 5. Only the first line still has the whole group as its
        // rest, so it alone gets the host. m_columns must be at least 1, or the rest would never
        // shrink.
        for (qsizetype rest = group.size(); rest > 0; rest -= m_columns) {
            const qsizetype count = std::min<qsizetype>(rest, m_columns);
            QVariantMap line {{"first", first}, {"count", count}};
            if (rest == group.size())
                line.insert("host", hostOf(group.first()));
            lines.append(line);
            first += count;
        }
    }
    return lines;
}

QString MergeSourceLogic::statistic() const
{
    const int kept = m_list.selectedCount();
    return Trans::tr("source_merge_statistic",
        {{"m", QString::number(m_groups.size())}, {"n", QString::number(m_list.count())}, {"o", QString::number(kept)},
            {"p", QString::number(m_list.count() - kept)}});
}

Actions MergeSourceLogic::rules()
{
    return {
        {"source_merge_first", "", [this] { keepBest([](const SourceFace&) { return 0; }); }},
        {"source_merge_enabled", "", [this] { keepEnabled(); }},
        {"source_merge_fastest", "", [this] { keepBest(&slowness); }},
        {"source_merge_shortest", "", [this] { keepBest([](const SourceFace& source) { return source.url.size(); }); }},
    };
}

// Ranks with slowness(), for instance, a source without a measured time loses to each one whose
// time is below kUnreachableTime - 1, but wins against slower ones.
void MergeSourceLogic::keepBest(const std::function<qint64(const SourceFace&)>& rank)
{
    QStringList kept;
    for (const Sources& group : std::as_const(m_groups)) {
        // Sources without a host are different sites.
        if (hostOf(group.first()).isEmpty())
            std::ranges::transform(group, std::back_inserter(kept), &SourceFace::url);
        else
            kept.append(std::ranges::min_element(group, {}, rank)->url);
    }
    m_list.select(kept);
}

// Unlike keepBest() this goes source by source, so a website may keep several sources or none.
void MergeSourceLogic::keepEnabled()
{
    QStringList kept;
    // As the user may have switched them here.
    for (const SourceFace& source : m_list.records()) {
        if (source.enabled || hostOf(source).isEmpty())
            kept.append(source.url);
    }
    m_list.select(kept);
}

void MergeSourceLogic::confirm() { startForUser(removeOthers(), QStringLiteral("source_merge_commit")); }

PageTask<> MergeSourceLogic::removeOthers()
{
    const QString count = QString::number(m_list.count() - m_list.selectedCount());
    if (!co_await Screen::shared().confirm(Trans::tr("common_prompt"), Trans::tr("source_merge_confirmTips", {{"m", count}})))
        co_return;
    // Collected only after the user agreed, from the selection as it is then.
    QStringList removed;
    for (const SourceFace& source : m_list.records()) {
        if (!m_list.isSelected(source))
            removed.append(source.url);
    }
    const auto busy = Screen::shared().busy();
    co_await Dbm::bookSource().removeIds(removed);
    // Reading anew drops the websites that have a single source left.
    m_reload.now();
}

}
