/*
 * Keeps the stored engines in m_engines, loads them again when one changes, and opens the web page
 * for a keyword. Pages see only the names; the position of a name is the index that open() takes.
 */
#include "screens/search/web_search.h"

#include "base/events.h"
#include "store/dbm.h"
#include "store/engine_dbm.h"
#include "ui/navigation/navigator.h"

#include <QUrl>

namespace reader {

WebSearch::WebSearch()
    : m_changes(Event::bus().on<SiteEvent>([this](const SiteEvent& event) {
        if (event.type == SiteType::engine)
            m_reload.now();
    }))
{
    m_reload.now();
}

QStringList WebSearch::engines() const
{
    QStringList names;
    for (const Site& engine : m_engines)
        names.append(engine.name);
    return names;
}

void WebSearch::open(int engine, const QString& keyword) const
{
    // Encoded so that the keyword stays one value within the address: "a b&c" becomes "a%20b%26c".
    const QString words = QString::fromLatin1(QUrl::toPercentEncoding(keyword.trimmed()));
    const QString url = QString(m_engines.value(engine).url).replace(u"{query}"_qs, words);
    Navigator::shared().open(QStringLiteral("/web"), {}, {{"url", url}, {"transcode", "true"}});
}

PageTask<> WebSearch::load()
{
    m_engines = co_await Dbm::engine().gets();
    emit changed();
}

}
