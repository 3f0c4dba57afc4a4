// Where a search begins: the keyword, the words of earlier searches, the books of the library that fit while the user
// types, and the sources that will be asked.
#pragma once

#include "base/reload.h"
#include "model/fetch.h"
#include "screens/search/web_search.h"
#include "ui/books/book_list.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>
#include <QVariant>

namespace reader {

class SearchLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString keyword READ keyword WRITE setKeyword NOTIFY keywordChanged)
    Q_PROPERTY(QStringList recents MEMBER m_recents NOTIFY wordsChanged)
    Q_PROPERTY(QStringList hots MEMBER m_hots NOTIFY wordsChanged)

    // The books of the library that fit the keyword; with `onlyShelf` those on the shelf.
    Q_PROPERTY(reader::RecordModel* books READ books CONSTANT)
    Q_PROPERTY(bool onlyShelf READ isOnlyShelf WRITE setOnlyShelf NOTIFY onlyShelfChanged)

    // Only the sources that the user chose, or all.
    Q_PROPERTY(bool specify MEMBER m_specify WRITE setSpecify NOTIFY scopeChanged)
    // Types of books; none: all.
    Q_PROPERTY(QList<qint64> types READ types NOTIFY scopeChanged)
    // Says who will be asked.
    Q_PROPERTY(QString scope READ scope NOTIFY scopeChanged)
    Q_PROPERTY(bool hasSources READ hasSources NOTIFY scopeChanged)
    Q_PROPERTY(bool hasChosen READ hasChosen NOTIFY scopeChanged)

    Q_PROPERTY(reader::WebSearch* web READ web CONSTANT)

public:
    const QString& keyword() const { return m_keyword; }
    void setKeyword(const QString& keyword);
    BookList* books() { return &m_books; }
    bool isOnlyShelf() const;
    void setOnlyShelf(bool only);
    void setSpecify(bool specify);
    const QList<qint64>& types() const { return m_types; }
    QString scope() const;
    bool hasSources() const { return m_sourceCount > 0; }
    bool hasChosen() const { return m_chosenCount > 0; }
    WebSearch* web() { return &m_web; }

    Q_INVOKABLE void toggleType(qint64 type);
    Q_INVOKABLE void chooseSources();
    // Asks the sources; the word is remembered.
    Q_INVOKABLE void search(const QString& keyword);
    Q_INVOKABLE void forget(const QString& word);
    Q_INVOKABLE void forgetAll();

    static BookFetch fetchOf(const QString& keyword);

signals:
    void keywordChanged();
    void wordsChanged();
    void onlyShelfChanged();
    void scopeChanged();

protected:
    void onInit() override;
    void onReady() override;

private:
    PageTask<> findBooks();
    PageTask<> loadWords();
    PageTask<> countSources();
    PageTask<> openSources();

    QString m_keyword;
    QStringList m_recents;
    QStringList m_hots;
    BookList m_books;
    Reload m_finds {
        this, &SearchLogic::findBooks, "finding books", std::chrono::milliseconds(150), std::chrono::milliseconds(600)};
    Reload m_loadsWords {this, &SearchLogic::loadWords, "loading the searched words"};
    // Sources change one by one while they are searched.
    Reload m_counts {this, &SearchLogic::countSources, "counting the sources"};
    bool m_specify = false;
    QList<qint64> m_types;
    qint64 m_sourceCount = 0;
    qint64 m_chosenCount = 0;
    WebSearch m_web;
};

}
