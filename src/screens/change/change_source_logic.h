// Other sources for a book: closes with the edition that the user picked.
#pragma once

#include "base/page_task.h"
#include "screens/search/search_run.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class ChangeSourceLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString name READ name CONSTANT)
    Q_PROPERTY(reader::SearchRun* run READ run CONSTANT)

public:
    QString name() const { return m_book->name; }
    SearchRun* run() { return &m_run; }

    // Whether the book comes from there now, or did before.
    Q_INVOKABLE bool isUsed(const QVariant& hit) const;
    Q_INVOKABLE bool wasTried(const QVariant& hit) const;
    // Takes the book, or lets the user choose among all that the row stands for.
    Q_INVOKABLE void press(int row);

protected:
    void onInit() override;
    void onReady() override;

private:
    PageTask<> choose(QList<BookPtr> books);

    // Never null.
    BookPtr m_book = std::make_shared<Book>();
    SearchRun m_run;
};

}
