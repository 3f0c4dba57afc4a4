// The web pages that were visited, under their dates. More come as the user scrolls.
#pragma once

#include "base/reload.h"
#include "model/site.h"
#include "ui/lists/dated_list.h"
#include "ui/lists/record_list.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

struct Visit : Site {
    Period period;
};

class HistoryLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::RecordModel* sites READ sites CONSTANT)
    Q_PROPERTY(QVariantList periods MEMBER m_periods NOTIFY periodsChanged)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)

public:
    HistoryLogic();

    RecordList<Visit, &Visit::id>* sites() { return &m_sites; }
    Reload* reload() { return &m_reload; }

    Q_INVOKABLE void loadMore();
    // These take the id of a visit.
    Q_INVOKABLE void open(const QString& id);
    Q_INVOKABLE void toggleFavorite(const QString& id);
    Q_INVOKABLE static void remove(const QString& id);
    // By the key of a period.
    Q_INVOKABLE static void clearDay(const QString& key);
    Q_INVOKABLE static void clear(int range);

signals:
    void periodsChanged();
    void loaded();

protected:
    void onReady() override;

private:
    static constexpr int pageSize = 20;

    PageTask<> load();
    PageTask<> loadNext(int page);
    void showPeriods();
    PageTask<> loadFavorites();
    void showStars();
    bool isFavorite(const Site& site) const;

    // How many are to be listed.
    int m_wanted = pageSize;
    QSet<QString> m_favoriteUrls;
    QVariantList m_periods;
    RecordList<Visit, &Visit::id> m_sites;
    Reload m_reload {this, &HistoryLogic::load, QStringLiteral("loading the visited pages")};
    PageTask<> m_next;
    Reload m_favorites {this, &HistoryLogic::loadFavorites, QStringLiteral("loading the favourites")};
};

}
