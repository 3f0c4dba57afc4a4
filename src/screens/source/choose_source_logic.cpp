/*
 * Lets the user choose book sources and stores the choice on confirm(). A search and the switch to
 * the chosen ones both run load(), which builds the list anew. The choice itself is kept in m_list
 * by key, apart from the records shown.
 */
#include "screens/source/choose_source_logic.h"

#include "store/book_source_dbm.h"
#include "store/dbm.h"

#include <algorithm>

namespace reader {

void ChooseSourceLogic::onInit()
{
    m_editor.setActive(true);
    m_list.select(PrefsOther::selectedSources());
    connect(&m_list, &RecordModel::selectionChanged, this, [this] {
        // A source that is no longer chosen leaves this list at once, without a load.
        if (m_onlySelected)
            m_list.setRecords(m_list.selected());
    });
}

void ChooseSourceLogic::setOnlySelected(bool only)
{
    m_onlySelected = only;
    emit onlySelectedChanged();
    m_reload.now();
}

void ChooseSourceLogic::search(const QString& text)
{
    m_keyword = text;
    m_reload.now();
}

PageTask<> ChooseSourceLogic::load()
{
    const QList<SourceFace> sources = co_await Dbm::bookSource().getFaces({}, {}, m_keyword);
    // The chosen ones come first, as they were chosen.
    QHash<QString, const SourceFace*> byUrl;
    // The pointers stay valid because sources is const and lives until the end of load().
    for (const SourceFace& source : sources)
        byUrl.insert(source.url, &source);
    QList<SourceFace> listed;
    for (const QString& url : m_list.chosenKeys()) {
        // Null for a chosen source that the search left out; it stays chosen but isn't listed.
        if (const SourceFace* source = byUrl.value(url))
            listed.append(*source);
    }
    if (!m_onlySelected)
        std::ranges::copy_if(
            sources, std::back_inserter(listed), [this](const SourceFace& source) { return !m_list.isSelected(source); });
    m_list.setRecords(listed, true);
}

void ChooseSourceLogic::confirm()
{
    PrefsOther::selectedSources.set(m_list.chosenKeys());
    PrefsOther::selectedSourceGroups.set(m_groups.chosen());
    close(m_list.chosenKeys());
}

}
