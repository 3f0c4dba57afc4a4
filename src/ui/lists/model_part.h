// Rows of a list that stand together in a view: ModelPart { sourceModel: logic.list; first: 12; count: 3 }
#pragma once

#include <qqmlregistration.h>
#include <QSortFilterProxyModel>

namespace reader {

class ModelPart : public QSortFilterProxyModel {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(int first MEMBER m_first WRITE setFirst)
    Q_PROPERTY(int count MEMBER m_count WRITE setCount)

public:
    using QSortFilterProxyModel::QSortFilterProxyModel;

    void setFirst(int first)
    {
        m_first = first;
        invalidateFilter();
    }
    void setCount(int count)
    {
        m_count = count;
        invalidateFilter();
    }

protected:
    bool filterAcceptsRow(int row, const QModelIndex&) const override { return row >= m_first && row < m_first + m_count; }

private:
    int m_first = 0;
    int m_count = 0;
};

}
