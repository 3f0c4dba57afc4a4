// Follows what happens elsewhere and concerns the open book, and warns of what makes reading slow.
#pragma once

#include "base/events.h"
#include "base/global.h"
#include "base/page_task.h"
#include "base/subscription.h"
#include "books/file_chapters.h"
#include "reader/reader_part.h"

#include <vector>

namespace reader {

class Read3rdEvent : public ReaderPart {
    Q_OBJECT

public:
    using ReaderPart::ReaderPart;

    void setupEvents();
    void stop() { m_subscriptions.clear(); }
    // Time counts as read while the pages are in use, and no voice reads them.
    void followRecord();

    // The book's chapters, or their texts, came in again.
    PageTask<> takeEdition();
    void takeEdition(const EditionEvent& edition);
    PageTask<> onLongLoadEvent();
    void onLengthAsked(const QString& chapter, qint64 length);

private:
    void onAppLifeEvent(AppLifecycleState state);
    void onRouteEvent();
    // Whether anybody can see the pages.
    void followSight();
    void onToc(const QString& bookUrl);
    PageTask<> onReplaceRuleEvent();
    PageTask<> onThermalEvent(ThermalStatus status);
    PageTask<> overlengthDialog(QString chapter, qint64 length);
    // Numbered causes under a title, with the ways out. Gives whether the user wants to go on.
    PageTask<bool> warn(QString message, QList<std::pair<QString, std::function<void()>>> answers, std::optional<int> goOn = {});

    std::vector<Subscription> m_subscriptions;
    qint64 m_thermalAskedAt = 0;
    int m_thermalAskMinutes = 1;
};

}
