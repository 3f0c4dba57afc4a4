/*
 * Ties the tabs of the form to the members of m_source and stores the result. The constructor
 * binds each field to a member by reference, onInit() then copies the given source into m_source,
 * and edits land there through the fields. save() checks a trimmed copy and hands it to write(),
 * which stores it and keeps the result in m_saved for the next save.
 */
#include "screens/source/source_edit_logic.h"

#include "base/string_ext.h"
#include "books/import/source_edits.h"
#include "settings/trans.h"

namespace reader {

SourceEditLogic::SourceEditLogic()
{
    // The order of the type choices is the stored value: the third, source_type_image, reads and
    // writes 2.
    m_tabs = {
        {"source_editor_base_title",
            {
                line("source_editor_base_name", m_source.bookSourceName),
                flag("source_editor_base_enabled", m_source.enabled),
                flag("source_editor_base_enabledExplore", m_source.enabledExplore),
                line("source_editor_base_url", m_source.bookSourceUrl),
                line("source_editor_base_loginUrl", m_source.loginUrl),
                text("source_editor_base_description", m_source.bookSourceComment),
                choice("source_editor_base_type", m_source.bookSourceType,
                    {"source_type_text", "source_type_audio", "source_type_image", "source_type_file"}),
                line("source_editor_base_group", m_source.bookSourceGroup),
                text("source_editor_base_search", m_source.searchUrl),
                text("source_editor_base_explore", m_source.exploreUrl),
                text("source_editor_base_header", m_source.header),
                text("source_editor_base_variable", m_source.variableComment),
            }},
        {"source_editor_search_title", listFields(m_source.ruleSearch)},
        {"source_editor_info_title",
            {
                text("source_editor_info_init", m_source.ruleBookInfo.init),
                text("source_editor_search_name", m_source.ruleBookInfo.name),
                text("source_editor_info_tocUrl", m_source.ruleBookInfo.tocUrl),
                text("source_editor_search_cover", m_source.ruleBookInfo.coverUrl),
                text("source_editor_search_intro", m_source.ruleBookInfo.intro),
                text("source_editor_search_author", m_source.ruleBookInfo.author),
                text("source_editor_search_last", m_source.ruleBookInfo.lastChapter),
                text("source_editor_search_word", m_source.ruleBookInfo.wordCount),
            }},
        {"source_editor_toc_title",
            {
                text("source_editor_toc_list", m_source.ruleToc.chapterList),
                text("source_editor_toc_name", m_source.ruleToc.chapterName),
                text("source_editor_toc_url", m_source.ruleToc.chapterUrl),
                text("source_editor_toc_nextUrl", m_source.ruleToc.nextTocUrl),
                text("source_editor_toc_updateTime", m_source.ruleToc.updateTime),
            }},
        {"source_editor_content_title",
            {
                text("source_editor_content_content", m_source.ruleContent.content),
                text("source_editor_content_nextUrl", m_source.ruleContent.nextContentUrl),
                text("source_editor_content_sourceRegex", m_source.ruleContent.sourceRegex),
                text("source_editor_content_replaceRegex", m_source.ruleContent.replaceRegex),
            }},
        {"source_editor_discovery_title", listFields(m_source.ruleExplore)},
    };
}

QList<SourceFormLogic::Field> SourceEditLogic::listFields(RuleSearch& rule)
{
    // The search and discovery tabs share these fields and labels. They bind to the rule passed
    // in, which has to outlive them; both callers pass a part of m_source.
    return {
        text("source_editor_search_list", rule.bookList),
        text("source_editor_search_name", rule.name),
        text("source_editor_search_url", rule.bookUrl),
        text("source_editor_search_cover", rule.coverUrl),
        text("source_editor_search_intro", rule.intro),
        text("source_editor_search_author", rule.author),
        text("source_editor_search_last", rule.lastChapter),
        text("source_editor_search_word", rule.wordCount),
    };
}

QString SourceEditLogic::name() const
{
    return m_source.bookSourceName.isEmpty() ? Trans::tr("source_create") : m_source.bookSourceName;
}

void SourceEditLogic::onInit()
{
    const auto given = argument<BookSourcePtr>();
    // Opened without a source, the form stays empty and m_saved unset, as for a new one.
    if (!given || !*given)
        return;
    // Assigned in place: the fields already refer to these members and now read the new values.
    m_source = **given;
    // A source without an address counts as new, even if other fields came filled in.
    if (!m_source.bookSourceUrl.isEmpty())
        m_saved = m_source;
}

QString SourceEditLogic::leaveQuestion() const { return Trans::tr("source_editor_other_askSave"); }

Task<bool> SourceEditLogic::save()
{
    BookSourceFields source = m_source;
    source.bookSourceUrl = source.bookSourceUrl.trimmed();
    source.bookSourceGroup = source.bookSourceGroup.trimmed();
    // The name is tested first and || stops there, so only one missing field is named at a time.
    // The address is tested without its trailing slash, but passed on with it.
    if (!isGiven(source.bookSourceName, "source_editor_base_name")
        || !isGiven(StringExt::uriRemoveTrailingSlash(source.bookSourceUrl), "source_editor_base_url"))
        co_return false;
    co_return co_await tell(write(this, source, m_saved));
}

// Static, with values of its own and a QPointer, so that nothing here touches a page that was
// closed while the store was at work.
Task<> SourceEditLogic::write(QPointer<SourceEditLogic> self, BookSourceFields source, std::optional<BookSourceFields> saved)
{
    source = co_await SourceEdits::save(source, saved, true);
    // A failed save throws before this line and leaves m_saved as it was.
    if (self)
        self->m_saved = source;
}

}
