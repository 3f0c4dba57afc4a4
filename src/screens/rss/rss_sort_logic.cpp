#include "screens/rss/rss_sort_logic.h"

#include "base/reg_exps.h"

namespace reader {

void RssSortLogic::onInit()
{
    // A copy: its scripts and requests end with the page.
    if (const auto given = argument<RssSourcePtr>(); given && *given)
        m_source = (*given)->copyWith();
    else
        qWarning() << "a feed's page was opened without a feed";
    m_source->cancelToken = CancelToken();
    // Links start from it, however the user has typed it.
    if (QString& address = m_source->sourceUrl; !address.contains(u"://") && RegExps::url().hasMatch(address))
        address.prepend(u"http://");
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
