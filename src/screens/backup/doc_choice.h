// Which parts of the library the user ticks in a DocItemsDialog, and how large they are.
#pragma once

#include "books/backup/doc_item.h"
#include "ui/lists/record_list.h"

namespace reader {

class DocChoice : public QObject {
    Q_OBJECT
    Q_PROPERTY(reader::RecordModel* items READ model CONSTANT)
    // Whether data that nobody needs is removed first.
    Q_PROPERTY(bool clean MEMBER m_clean NOTIFY changed)
    // What cleaning would delete.
    Q_PROPERTY(QString cleanNote MEMBER m_cleanNote NOTIFY changed)
    Q_PROPERTY(bool all READ isAll WRITE setAll NOTIFY changed)
    // The sizes of what is ticked, in bytes as people read them.
    Q_PROPERTY(QString localSize READ localSize NOTIFY changed)
    Q_PROPERTY(QString remoteSize READ remoteSize NOTIFY changed)
    // Why nobody knows what is on the net disk.
    Q_PROPERTY(QString problem MEMBER m_problem NOTIFY changed)

public:
    explicit DocChoice(const QList<DocItem>& items = {}, QObject* parent = nullptr);

    const QList<DocItem>& items() const { return m_items.records(); }
    // Begins anew for a dialog that opens; the ticks are those of the items.
    void begin(QList<DocItem> items);
    void begin() { begin(items()); }
    void setLocalFiles(const QList<LibraryFile>& files);
    // What lies on the net disk; none while that is being listed, or when that fails for a reason.
    void setRemoteFiles(const std::optional<QList<LibraryFile>>& files, const QString& problem = {});

    Q_INVOKABLE void tick(const QString& path, bool checked);

    RecordModel* model() { return &m_items; }
    bool isAll() const { return m_all; }
    void setAll(bool all);
    // Whether to clean: only what the user could read of goes.
    bool cleans() const { return m_clean && !m_cleanNote.isEmpty(); }
    bool isAny() const { return !DocItem::checkedPaths(items()).isEmpty(); }
    QString localSize() const { return sum(&DocItem::localSize); }
    QString remoteSize() const;

signals:
    void changed();

private:
    QString sum(qint64 DocItem::* size) const;
    void changeAll(const std::function<void(DocItem&)>& change);

    RecordList<DocItem, &DocItem::path> m_items;
    bool m_clean = true;
    QString m_cleanNote;
    bool m_all = false;
    bool m_isRemoteKnown = false;
    QString m_problem;
};

}
