// How much room the program takes on the disk, and what can be deleted of it.
#pragma once

#include "base/reload.h"
#include "screens/backup/doc_choice.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class StorageLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool loading READ isLoading NOTIFY changed)
    // In bytes as people read them.
    Q_PROPERTY(QString used READ used NOTIFY changed)
    Q_PROPERTY(QString cache READ cache NOTIFY changed)
    Q_PROPERTY(QString data READ data NOTIFY changed)
    Q_PROPERTY(QString content READ content NOTIFY changed)
    Q_PROPERTY(QString other READ other NOTIFY changed)
    // The size of libraries that were set aside as damaged; empty without one.
    Q_PROPERTY(QString damaged READ damaged NOTIFY changed)

public:
    struct Sizes {
        qint64 library = 0;
        qint64 cache = 0;
        // The two databases without what is unused in them.
        qint64 data = 0;
        qint64 content = 0;
        qint64 unused = 0;
        qint64 damaged = 0;
    };

    bool isLoading() const { return m_loading; }
    QString used() const;
    QString cache() const;
    QString data() const;
    QString content() const;
    QString other() const;
    QString damaged() const;

    // Lets the user choose what is deleted.
    Q_INVOKABLE void manage();
    Q_INVOKABLE void clearCache();
    Q_INVOKABLE void removeDamaged();
    // Puts local books back on the shelf that have gone from it.
    Q_INVOKABLE void repair();

signals:
    void changed();

protected:
    void onReady() override { m_reload.now(); }

private:
    PageTask<> load();
    PageTask<> askWhatToDelete();
    // Measures anew when the work has ended.
    PageTask<> after(Deferred<> work);
    void setLoading(bool loading);

    Sizes m_sizes;
    bool m_loading = true;
    DocChoice m_items {DocItem::managePresets(), this};
    Reload m_reload {this, &StorageLogic::load, QStringLiteral("measuring the storage")};
};

}
