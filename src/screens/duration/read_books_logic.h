// Every book that was read, with the time spent with it.
#pragma once

#include "base/reload.h"
#include "model/book.h"
#include "model/read_record.h"
#include "screens/duration/duration_texts.h"
#include "ui/actions/action.h"
#include "ui/lists/record_list.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

// The order matters: the values are indexes into m_counts, so a new one needs a place there too.
// The names matter as well, since status is passed as text.
enum class ReadRecordStatus { all, read, finished };

// Keeps all loaded records apart from those in view, so that a filter can be changed and undone
// without the database.
class ReadBooksLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    // The name of a ReadRecordStatus.
    Q_PROPERTY(QString status READ status WRITE setStatus NOTIFY changed)
    // How many books each status has, in their order.
    Q_PROPERTY(QList<int> counts READ counts NOTIFY changed)
    Q_PROPERTY(reader::RecordModel* records READ records CONSTANT)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)
    // Books can be deleted.
    Q_PROPERTY(bool managing READ isManaging WRITE setManaging NOTIFY changed)
    Q_PROPERTY(QList<reader::Action> menu READ menu NOTIFY changed)

public:
    QString status() const;
    void setStatus(const QString& name);
    const QList<int>& counts() const { return m_counts; }
    RecordModel* records() { return &m_shown; }
    Reload* reload() { return &m_reload; }
    bool isManaging() const { return m_isManaging; }
    void setManaging(bool managing);
    Actions menu();

    // Asks once for each time of managing.
    Q_INVOKABLE void removeRecords(const QString& bookName);

signals:
    void changed();

protected:
    void onInit() override;
    void onReady() override;

private:
    PageTask<> load();
    PageTask<> remove(QString bookName);
    void show();
    static QString tipOf(const ReadRecord& record);

    ReadRecordStatus m_status = ReadRecordStatus::all;
    // As loaded, before any filter; show() only reads them.
    QList<ReadRecord> m_records;
    QList<int> m_counts {0, 0, 0};
    // The names in braces are the fields each row offers. Rows are told apart by the book's name,
    // the same key by which removeRecords() deletes.
    RecordList<ReadRecord, &ReadRecord::bookName> m_shown {{"name", &ReadRecord::bookName}, {"tip", tipOf},
        {"book", &ReadRecord::book}, {"total", [](const ReadRecord& record) { return durationParts(record.duration); }}};
    bool m_showsHidden = false;
    bool m_showsOffShelf = false;
    bool m_isManaging = false;
    // Set by the first agreed deletion and cleared by setManaging(), whether managing begins or
    // ends.
    bool m_isDeleteConfirmed = false;
    // Declared last, so the members that load() writes are built before it and destroyed after it.
    Reload m_reload {this, &ReadBooksLogic::load, QStringLiteral("loading the books that were read")};
};

}
