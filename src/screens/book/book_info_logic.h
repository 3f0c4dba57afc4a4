// Everything about one book, and what one can do with it. Its tag is the book's address.
#pragma once

#include "base/reload.h"
#include "books/followed_book.h"
#include "ui/actions/action.h"
#include "ui/books/toc_logic.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class BookInfoLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QVariant book READ book NOTIFY changed)
    Q_PROPERTY(bool onShelf READ isOnShelf NOTIFY changed)
    // Opened where the user has the book already, not out of a search.
    Q_PROPERTY(bool hasExtra MEMBER m_hasExtra CONSTANT)
    // The name of its group on the shelf; empty for none.
    Q_PROPERTY(QString group MEMBER m_group NOTIFY changed)
    // 0 novel, 1 audio, 2 comic, 3 file.
    Q_PROPERTY(int type READ type WRITE setType NOTIFY changed)
    Q_PROPERTY(bool hasSpeech READ hasSpeech NOTIFY changed)
    Q_PROPERTY(QList<reader::Action> actions READ actions NOTIFY changed)
    Q_PROPERTY(int chapterCount READ chapterCount NOTIFY changed)
    Q_PROPERTY(reader::TocLogic* toc READ toc CONSTANT)

public:
    QVariant book() const { return QVariant::fromValue(m_book.book()); }
    bool isOnShelf() const { return m_book->shelf; }
    int type() const { return int(m_book->type); }
    void setType(int type);
    bool hasSpeech() const;
    Actions actions() const;
    int chapterCount() const { return int(m_book->chapters.size()); }
    TocLogic* toc() { return &m_toc; }
    // Goes on with another book, which is this page's own from now on.
    void show(const BookPtr& book);

    Q_INVOKABLE void read() const;
    Q_INVOKABLE void speak() const;
    Q_INVOKABLE void toggleShelf();
    Q_INVOKABLE void moveToGroup() const;
    Q_INVOKABLE void changeSource();
    Q_INVOKABLE void searchAuthor() const;
    // Looks for new chapters.
    Q_INVOKABLE void refresh() { m_toc.onRefresh(); }

signals:
    void changed();

protected:
    void onInit() override;
    void onReady() override;

private:
    PageTask<> load();
    // Tells the views what has changed, here or elsewhere.
    PageTask<> tell();
    PageTask<> takeOtherSource();

    FollowedBook m_book {BookUse::look};
    bool m_hasExtra = false;
    QString m_group;
    TocLogic m_toc;
    Reload m_changes {this, &BookInfoLogic::tell, "showing what has changed in a book"};
};

}
