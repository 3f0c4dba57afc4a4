#include "screens/source/choose_source_logic.h"

#include "settings/prefs_other.h"
#include "store/book_source_dbm.h"
#include "store/dbm.h"

#include <algorithm>

namespace reader {

void ChooseSourceLogic::onInit()
{
    m_editor.setActive(true);
    m_list.select(PrefsOther::selectedSources());
    connect(&m_list, &RecordModel::selectionChanged, this, [this] {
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
    QList<SourceFace> sources = co_await Dbm::bookSource().getFaces({}, {}, m_keyword);
    const auto others = std::ranges::stable_partition(sources, [this](const SourceFace& source) { return m_list.isSelected(source); });
    if (m_onlySelected) {
        sources.erase(others.begin(), others.end());
        // In the order in which they were chosen.
        QHash<QString, qsizetype> places;
        for (const QString& url : m_list.selectedKeys())
            places.insert(url, places.size());
        std::ranges::sort(sources, {}, [&](const SourceFace& source) { return places.value(source.url); });
    }
    m_list.setRecords(sources);
}

void ChooseSourceLogic::confirm()
{
    PrefsOther::selectedSources.set(m_list.selectedKeys());
    close(m_list.selectedKeys());
}

}
