// Covers for a book: those that sources have for its name, and the user's own pictures. Closes with the address or the
// file's name that was picked.
#pragma once

#include "screens/search/search_run.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class ChangeCoverLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString name MEMBER m_name CONSTANT)
    // What the book has now.
    Q_PROPERTY(QString cover MEMBER m_cover CONSTANT)
    Q_PROPERTY(reader::SearchRun* run READ run CONSTANT)
    // Each cover once, with the book that brought it.
    Q_PROPERTY(reader::RecordModel* covers READ covers CONSTANT)
    // Files of the picture folder.
    Q_PROPERTY(QStringList pictures MEMBER m_pictures NOTIFY picturesChanged)

public:
    SearchRun* run() { return &m_run; }
    BookList* covers() { return &m_covers; }

    Q_INVOKABLE static QString coverOf(const QVariant& hit) { return hit.value<BookPtr>()->coverUrl; }
    Q_INVOKABLE static void importPictures();
    void listPictures();

signals:
    void picturesChanged();

protected:
    void onInit() override;
    void onReady() override;

private:
    void listCovers();

    QString m_name;
    QString m_cover;
    SearchRun m_run;
    BookList m_covers;
    QStringList m_pictures;
};

}
