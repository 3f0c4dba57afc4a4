// What runs in the background, for the badge that floats above the pages.
#pragma once

#include <QList>
#include <QObject>
#include <QTimer>

namespace reader {

enum class ProgressingType { cache, download };

struct ProgressingItem {
    // The download's id, or the cached book's address.
    QString id;
    // 0 to 1; below 0 when unknown.
    double progress = -1;
    ProgressingType type = ProgressingType::cache;
    bool running = false;
};

class ProgressingService : public QObject {
    Q_OBJECT

public:
    static ProgressingService& instance();
    ProgressingService();

    // Work that ends soon isn't worth a badge: what runs is shown after a quiet second, or three seconds after the first
    // report. An end shows at once.
    void updateItem(const ProgressingItem& item);

    const QList<ProgressingItem>& items() const { return m_items; }
    // The one to show in that second of the clock, and how many of its kind run: each has its turn.
    struct Current {
        ProgressingItem item;
        qsizetype count = 0;
    };
    Current getCurrent(qint64 second) const;

signals:
    void changed();

private:
    void apply();

    QList<ProgressingItem> m_items;
    // The newest report of each item that isn't shown yet.
    QList<ProgressingItem> m_reports;
    QTimer m_quiet;
    QTimer m_longest;
};

}
