// For work that asks many sites for much. They share its places, and one that refuses or hangs several times in a row rests
// while the others go on.
#pragma once

#include <QDeadlineTimer>
#include <QHash>
#include <QList>
#include <QString>

#include <chrono>
#include <optional>

namespace reader {

class SiteTurns {
public:
    using Rests = QList<std::chrono::milliseconds>;
    // Each rest follows another failure. After the last one the site counts as lost.
    explicit SiteTurns(Rests rests) : m_rests(std::move(rests)) { }

    // Whoever runs it has registered; an address without a host stands for itself. From the interface thread.
    static QString siteOf(const QString& url);

    enum class Answer { given, refused, unknown };
    void begin(const QString& site) { ++m_sites[site].running; }
    void end(const QString& site, Answer answer);
    // The user wants something of it now.
    void forgive(const QString& site);

    int running(const QString& site) const { return m_sites.value(site).running; }
    // After a rest one request goes ahead.
    bool mayBegin(const QString& site) const;
    bool isResting(const QString& site) const;
    bool isLost(const QString& site) const;
    // Until the first rest is over.
    std::optional<std::chrono::milliseconds> restLeft() const;

private:
    struct Site {
        int running = 0;
        int failures = 0;
        int rests = 0;
        QDeadlineTimer rest;
    };

    Rests m_rests;
    QHash<QString, Site> m_sites;
};

}
