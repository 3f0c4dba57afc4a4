// For work that asks many sites for much. They share its places, and one that refuses or hangs several times in a row rests
// while the others go on.
#pragma once

#include <QDeadlineTimer>
#include <QHash>
#include <QList>
#include <QObject>
#include <QString>

#include <chrono>
#include <functional>

namespace reader {

class SiteTurns {
public:
    using Rests = QList<std::chrono::milliseconds>;
    // Each rest follows another failure, and `goOn` is called at its end. After the last one the site counts as lost.
    SiteTurns(Rests rests, std::function<void()> goOn) : m_rests(std::move(rests)), m_goOn(std::move(goOn)) { }

    // Whoever runs it has registered; an address without a host stands for itself. From the interface thread.
    static QString siteOf(const QString& url);

    enum class Answer { given, refused, unknown };
    void begin(const QString& site) { ++m_sites[site].running; }
    void end(const QString& site, Answer answer);
    // The user wants something of the site now.
    void forgive(const QString& site);

    int running(const QString& site) const { return m_sites.value(site).running; }
    // After a rest one request goes ahead.
    bool mayBegin(const QString& site) const;
    bool isResting(const QString& site) const;
    bool isLost(const QString& site) const;

private:
    struct Site {
        int running = 0;
        int failures = 0;
        int rests = 0;
        QDeadlineTimer rest;
    };

    Rests m_rests;
    std::function<void()> m_goOn;
    // The parent of the timers, which end with it.
    QObject m_timers;
    QHash<QString, Site> m_sites;
};

}
