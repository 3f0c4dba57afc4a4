// The sources that offer something to discover: a sheet that closes with the BookSource that was picked.
#pragma once

#include "base/reload.h"
#include "model/book_source.h"
#include "ui/lists/record_list.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class DiscoverySources : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::RecordModel* sources READ sources CONSTANT)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)
    Q_PROPERTY(QString keyword MEMBER m_keyword WRITE setKeyword NOTIFY changed)
    // 0 novels, 1 audio, 2 comics, 3 files.
    Q_PROPERTY(int type MEMBER m_type WRITE setType NOTIFY changed)
    // The groups of that type, and the one that is shown; empty for all.
    Q_PROPERTY(QStringList groups MEMBER m_groups NOTIFY changed)
    Q_PROPERTY(QString group MEMBER m_group WRITE setGroup NOTIFY changed)
    // Also the sources that the user has hidden.
    Q_PROPERTY(bool all MEMBER m_all WRITE setAll NOTIFY changed)

public:
    using List = RecordList<BookSourcePtr, &BookSourceFields::bookSourceUrl>;

    DiscoverySources();
    // Null when the user picked none.
    static Task<BookSourcePtr> choose();
    // Finds out the categories, which may take a script.
    static Task<bool> hasCategories(BookSourcePtr source);

    List* sources() { return &m_sources; }
    Reload* reload() { return &m_reload; }
    void setKeyword(const QString& keyword);
    void setType(int type);
    void setGroup(const QString& group);
    void setAll(bool all);

    // Says so when the source has nothing to offer.
    Q_INVOKABLE void choose(const QString& url);
    Q_INVOKABLE void toggleShown(const QString& url);

signals:
    void changed();

protected:
    void onReady() override;

private:
    void loadAgain();
    PageTask<> begin();
    PageTask<> load();
    PageTask<> closeWith(BookSourcePtr source);

    List m_sources;
    QString m_keyword;
    int m_type = 0;
    QStringList m_groups;
    QString m_group;
    bool m_all = false;
    Reload m_reload {this, &DiscoverySources::load, QStringLiteral("loading the sources")};
};

}
