// Follows what happens elsewhere and concerns the open book, and warns of what makes reading slow.
#pragma once

#include "base/events.h"
#include "base/global.h"
#include "base/subscription.h"

#include <QObject>
#include <QPointer>

#include <vector>

namespace reader {

class Reader3rdLogic;

class Read3rdEvent : public QObject {
    Q_OBJECT

public:
    explicit Read3rdEvent(Reader3rdLogic& reader) : m_reader(reader) { }

    void setupEvents();
    void stop() { m_subscriptions.clear(); }

    Task<> onBookmarkEvent();
    Task<> onLongLoadEvent();
    // True when the chapter shall be shown all the same.
    Task<bool> overlengthDialog(qint64 length);

private:
    void onReadEvent(const ReadEvent& event);
    void onAppLifeEvent(AppLifecycleState state);
    void onRouteEvent();
    void onToc(const QString& bookUrl);
    static Task<> onReplaceRuleEvent(QPointer<Read3rdEvent> self);
    static Task<> onThermalEvent(QPointer<Read3rdEvent> self, ThermalStatus status);
    // Numbered causes under a title, with the ways out. Gives whether the user wants to go on.
    Task<bool> warn(QString message, QList<std::pair<QString, std::function<void()>>> answers, std::optional<int> goOn = {});

    Reader3rdLogic& m_reader;
    std::vector<Subscription> m_subscriptions;
    qint64 m_thermalAskedAt = 0;
    int m_thermalAskMinutes = 1;
};

}
