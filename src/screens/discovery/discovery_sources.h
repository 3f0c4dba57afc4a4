// The sources that offer something to discover: a sheet that closes with the BookSource that was picked.
#pragma once

#include "base/task.h"
#include "model/book_source.h"
#include "ui/navigation/logic.h"

#include <QAbstractListModel>

namespace reader {

class DiscoverySourceList : public QAbstractListModel {
    Q_OBJECT

public:
    const QList<BookSourcePtr>& sources() const { return m_sources; }
    void setSources(const QList<BookSourcePtr>& sources);
    void update(int row) { emit dataChanged(index(row), index(row)); }

    int rowCount(const QModelIndex& parent = {}) const override { return parent.isValid() ? 0 : int(m_sources.size()); }
    QVariant data(const QModelIndex& index, int role) const override;
    QHash<int, QByteArray> roleNames() const override;

private:
    enum Role { Name = Qt::UserRole, Group, Url, Shown, Chosen };

    QList<BookSourcePtr> m_sources;
};

class DiscoverySources : public Logic {
    Q_OBJECT
    Q_PROPERTY(reader::DiscoverySourceList* sources READ sources CONSTANT)
    Q_PROPERTY(int count READ count NOTIFY changed)
    Q_PROPERTY(QString keyword MEMBER m_keyword WRITE setKeyword NOTIFY changed)
    // 0 novels, 1 audio, 2 comics, 3 files.
    Q_PROPERTY(int type MEMBER m_type WRITE setType NOTIFY changed)
    // Those of that type, and the one that is shown; empty for all.
    Q_PROPERTY(QStringList groups MEMBER m_groups NOTIFY changed)
    Q_PROPERTY(QString group MEMBER m_group WRITE setGroup NOTIFY changed)
    // Also those that the user has hidden.
    Q_PROPERTY(bool all MEMBER m_all WRITE setAll NOTIFY changed)

public:
    // Null when the user picked none.
    static Task<BookSourcePtr> choose();
    // Finds them out, which may take a script.
    static Task<bool> hasCategories(BookSourcePtr source);

    DiscoverySourceList* sources() { return &m_sources; }
    int count() const { return m_sources.rowCount(); }
    void setKeyword(const QString& keyword);
    void setType(int type);
    void setGroup(const QString& group);
    void setAll(bool all);

    // Says so when it has nothing to offer.
    Q_INVOKABLE void choose(int row);
    Q_INVOKABLE void toggleShown(int row);

signals:
    void changed();

protected:
    void onReady() override;

private:
    void reload() override;
    static Task<> load(QPointer<DiscoverySources> self);

    DiscoverySourceList m_sources;
    QString m_keyword;
    int m_type = 0;
    QStringList m_groups;
    QString m_group;
    bool m_all = false;
    int m_load = 0;
};

}
