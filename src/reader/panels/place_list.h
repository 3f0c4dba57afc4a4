// A list of places in the open book, which the user searches, turns around and opens.
#pragma once

#include "reader/reader_part.h"
#include "ui/lists/record_list.h"

namespace reader {

class PlaceList : public ReaderPart {
    Q_OBJECT
    Q_PROPERTY(reader::RecordModel* list READ list CONSTANT)
    Q_PROPERTY(QString keyword READ keyword WRITE setKeyword NOTIFY changed)
    // The list is in the order of the book, not reversed.
    Q_PROPERTY(bool positive READ isPositive NOTIFY changed)

public:
    using ReaderPart::ReaderPart;

    virtual RecordModel* list() = 0;
    const QString& keyword() const { return m_keyword; }
    void setKeyword(const QString& keyword);
    bool isPositive() const { return m_positive; }
    Q_INVOKABLE void toggleOrder();

signals:
    void changed();

protected:
    // Fills the list.
    virtual void show() = 0;
    // Another keyword was entered.
    virtual void search() { show(); }

    template <typename R> QList<R> inOrder(QList<R> places) const
    {
        if (!m_positive)
            std::ranges::reverse(places);
        return places;
    }

private:
    QString m_keyword;
    bool m_positive = true;
};

}
