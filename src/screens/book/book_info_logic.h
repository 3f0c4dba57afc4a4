// Everything about one book, and what one can do with it. Its tag is the book's address.
#pragma once

#include "base/reload.h"
#include "model/book.h"
#include "ui/actions/action.h"
#include "ui/books/toc_logic.h"
#include "ui/navigation/logic.h"

namespace reader {

class BookInfoLogic : public Logic {
    Q_OBJECT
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
    QVariant book() const { return QVariant::fromValue(m_book); }
    bool isOnShelf() const { return m_book->shelf; }
    int type() const { return int(m_book->type); }
    void setType(int type);
    bool hasSpeech() const;
    Actions actions() const;
    int chapterCount() const { return int(m_book->chapters.size()); }
    TocLogic* toc() { return &m_toc; }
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
    // What was changed, here or elsewhere.
    PageTask<> adopt();
    PageTask<> takeOtherSource();

    // Never null.
    BookPtr m_book = std::make_shared<Book>();
    bool m_hasExtra = false;
    QString m_group;
    TocLogic m_toc;
    Reload m_adopting {this, &BookInfoLogic::adopt, "following a book"};
};

}
