#include "screens/rss/rss_sort_logic.h"

#include "model/source_ext.h"

namespace reader {

void RssSortLogic::onInit()
{
    // A copy: its scripts and requests end with the page.
    if (const auto given = argument<RssSourcePtr>(); given && *given)
        m_source = (*given)->copyWith();
    else
        qWarning() << "a feed's page was opened without a feed";
    m_source->cancelToken = CancelToken();
    // Links start from the feed's address.
    m_source->sourceUrl = SourceExt::feedAddress(m_source->sourceUrl);
}

QList<QObject*> RssSortLogic::categories() const
{
    QList<QObject*> categories;
    for (const auto& category : m_categories)
        categories.append(category.get());
    return categories;
}

PageTask<> RssSortLogic::load()
{
    // Each has a tab of its own; scripts can name a million.
    constexpr qsizetype most = 1000;
    const auto sorts = co_await RssSourceAnalyze::getSortUrls(m_source);
    m_categories.clear();
    for (const RssSourceAnalyze::Sort& sort : sorts.first(std::min(sorts.size(), most)))
        m_categories.push_back(std::make_unique<RssArticleLogic>(m_source, sort));
    emit changed();
}

}
