#include "books/site_turns.h"

#include "net/hosts.h"

#include <QTimer>

namespace reader {

using namespace std::chrono_literals;

namespace {

// In a row: any site fails now and then.
constexpr int mostFailures = 3;

}

QString SiteTurns::siteOf(const QString& url)
{
    // The sites by the beginnings of addresses. Thousands of books share a few, and each takes a while to look up.
    static QHash<QString, QString> sites;
    QString& site = sites[url.section(u'/', 0, 2)];
    if (site.isEmpty())
        site = hosts::registeredDomain(hosts::hostOf(url));
    return site.isEmpty() ? url : site;
}

void SiteTurns::end(const QString& name, Answer answer)
{
    Site& site = m_sites[name];
    --site.running;
    if (answer == Answer::given) {
        site.failures = site.rests = 0;
        site.rest = {};
    } else if (answer == Answer::refused && site.rest.hasExpired() && ++site.failures >= mostFailures) {
        if (site.rests < m_rests.size()) {
            site.rest.setRemainingTime(m_rests[site.rests]);
            QTimer::singleShot(m_rests[site.rests] + 1ms, Qt::PreciseTimer, &m_timers, m_goOn);
        }
        ++site.rests;
    }
}

void SiteTurns::forgive(const QString& name)
{
    Site& site = m_sites[name];
    site = {.running = site.running};
}

bool SiteTurns::mayBegin(const QString& name) const
{
    const Site site = m_sites.value(name);
    return site.rest.hasExpired() && !isLost(name) && (site.rests == 0 || site.running == 0);
}

bool SiteTurns::isResting(const QString& name) const { return !m_sites.value(name).rest.hasExpired(); }

bool SiteTurns::isLost(const QString& name) const { return m_sites.value(name).rests > m_rests.size(); }

}
