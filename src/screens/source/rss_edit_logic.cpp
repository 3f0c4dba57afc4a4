/*
 * Edits a feed in m_feed, whose fields the form shows, and writes it through SourceEdits. m_saved
 * goes along as the state that the edit started from, and is replaced after each successful write,
 * so that a second save builds on the first.
 */
#include "screens/source/rss_edit_logic.h"

#include "books/import/source_edits.h"
#include "settings/trans.h"

namespace reader {

RssEditLogic::RssEditLogic()
{
    // The tabs are built before onInit() fills m_feed, so their entries have to refer to its
    // fields, not to hold their values. m_feed is therefore assigned in place.
    m_tabs = {
        {"source_editor_base_title",
            {
                line("rssSource_editor_base_sourceName", m_feed.sourceName),
                flag("rssSource_editor_base_enabled", m_feed.enabled),
                flag("rssSource_editor_base_singleUrl", m_feed.singleUrl),
                number("rssSource_editor_base_type", m_feed.type),
                line("rssSource_editor_base_sourceUrl", m_feed.sourceUrl),
                line("rssSource_editor_base_loginUrl", m_feed.loginUrl),
                text("rssSource_editor_base_sourceComment", m_feed.sourceComment),
                flag("rssSource_editor_base_loadWithBaseUrl", m_feed.loadWithBaseUrl),
                line("rssSource_editor_base_sourceGroup", m_feed.sourceGroup),
                text("rssSource_editor_base_sourceIcon", m_feed.sourceIcon),
                text("rssSource_editor_base_sortUrl", m_feed.sortUrl),
                text("rssSource_editor_base_header", m_feed.header),
                text("rssSource_editor_base_variableComment", m_feed.variableComment),
            }},
        {"source_editor_other_title",
            {
                flag("rssSource_editor_other_cacheFirst", m_feed.cacheFirst),
                number("rssSource_editor_other_articleStyle", m_feed.articleStyle),
                text("rssSource_editor_other_injectJs", m_feed.injectJs),
                flag("rssSource_editor_other_preload", m_feed.preload),
                flag("rssSource_editor_other_showWebLog", m_feed.showWebLog),
            }},
    };
}

QString RssEditLogic::name() const { return m_feed.sourceName.isEmpty() ? Trans::tr("mine_rssSource_add") : m_feed.sourceName; }

void RssEditLogic::onInit()
{
    // Without an argument, or with a null one, the form stays that of a new feed.
    const auto given = argument<RssSourcePtr>();
    if (!given || !*given)
        return;
    m_feed = **given;
    // A feed without a URL only prefills the form; it counts as new, so m_saved stays empty.
    if (!m_feed.sourceUrl.isEmpty())
        m_saved = m_feed;
}

QString RssEditLogic::leaveQuestion() const { return Trans::tr("rssSource_editor_other_askSave"); }

Task<bool> RssEditLogic::save()
{
    // What is edited while the write runs doesn't get into it. The group is trimmed in this copy
    // only; the form keeps it as typed.
    RssSourceFields feed = m_feed;
    feed.sourceGroup = feed.sourceGroup.trimmed();
    // The URL is looked at only once there is a name, so one missing field is handled at a time.
    if (!isGiven(feed.sourceName, "source_editor_base_name") || !isGiven(feed.sourceUrl, "source_editor_base_url"))
        co_return false;
    co_return co_await tell(write(this, feed, m_saved));
}

// Static and with copies of its own, so that it doesn't need the page once it has begun. If
// saveFeed() throws, m_saved keeps the former state.
Task<> RssEditLogic::write(QPointer<RssEditLogic> self, RssSourceFields feed, std::optional<RssSourceFields> saved)
{
    co_await SourceEdits::saveFeed(feed, saved, true);
    if (self)
        self->m_saved = feed;
}

}
