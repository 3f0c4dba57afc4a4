// The maker's first notice that is due, as a line above the books. Opening or closing it counts as one showing.
#pragma once

#include "base/page_task.h"
#include "model/dialog_options.h"

#include <qqmlregistration.h>

namespace reader {

class ShelfNotice : public QObject {
    Q_OBJECT
    QML_ELEMENT
    // Empty while there is none.
    Q_PROPERTY(QString text READ text NOTIFY changed)

public:
    QString text() const;
    PageTask<> load();
    Q_INVOKABLE void open();
    Q_INVOKABLE void close();

signals:
    void changed();

private:
    std::optional<DialogOptions> m_notice;
    qint64 m_shownAt = 0;
};

}
