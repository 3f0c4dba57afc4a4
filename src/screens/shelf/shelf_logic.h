// The bookshelf: the books of one group at a time, or those that a search or a filter finds.
#pragma once

#include "base/reload.h"
#include "model/book_group.h"
#include "model/fetch.h"
#include "screens/shelf/shelf_editor.h"
#include "screens/shelf/shelf_filter.h"
#include "screens/shelf/shelf_notice.h"
#include "screens/shelf/shelf_updater.h"
#include "ui/books/book_extra.h"
#include "ui/books/book_list.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class MyProgress;

class ShelfLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::RecordModel* books READ books CONSTANT)
    Q_PROPERTY(reader::ShelfEditor* editor READ editor CONSTANT)
    Q_PROPERTY(reader::ShelfFilter* filter READ filter CONSTANT)
    Q_PROPERTY(reader::ShelfNotice* notice READ notice CONSTANT)
    // What can be done with the whole shelf.
    Q_PROPERTY(QList<reader::Action> menu READ menu CONSTANT)
    Q_PROPERTY(reader::ShelfUpdater* updater READ updater CONSTANT)
    // What the user follows while it runs.
    Q_PROPERTY(QVariantList jobs READ jobs CONSTANT)
    // What is in sight follows each change; else the next look loads it.
    Q_PROPERTY(bool inSight MEMBER m_inSight WRITE setInSight)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)
    // The names of the groups that can be shown, and the place of the one in view.
    Q_PROPERTY(QStringList groups READ groups NOTIFY groupsChanged)
    Q_PROPERTY(int group READ group NOTIFY groupsChanged)
    // Part of a book's name or author; empty while nobody searches.
    Q_PROPERTY(QString keyword READ keyword WRITE setKeyword NOTIFY keywordChanged)
    // The library is being brought to the program's version, 0 to 1; negative when it isn't.
    Q_PROPERTY(double upgrade READ upgrade NOTIFY upgradeChanged)

public:
    BookList* books() { return &m_books; }
    ShelfEditor* editor() { return &m_editor; }
    ShelfFilter* filter() { return &m_filter; }
    ShelfUpdater* updater() { return &m_updater; }
    QVariantList jobs();
    ShelfNotice* notice() { return &m_notice; }
    Actions menu();
    void setInSight(bool inSight);
    Reload* reload() { return &m_reload; }
    // Until the books are there for the first time.
    bool isLoading() const { return m_reload.isPending(); }
    QStringList groups() const;
    int group() const;
    const QString& keyword() const { return m_keyword; }
    void setKeyword(const QString& keyword);
    double upgrade() const;

    Q_INVOKABLE void showGroup(int index);
    // Shows all books, whatever was searched for or being selected.
    void showAll();
    // Lets the user pick one, and change them.
    Q_INVOKABLE void chooseGroup();
    Q_INVOKABLE void update();
    Q_INVOKABLE static void read(const QVariant& book) { BookExtra::toReadOrAction(book.value<BookPtr>()); }
    Q_INVOKABLE static void openPanel(const QVariant& book);
    Q_INVOKABLE void openFilter();
    Q_INVOKABLE void openLayout();

    BookFetch generateGookFetch() const;

signals:
    void groupsChanged();
    void keywordChanged();
    void upgradeChanged();
    // Another group, search or order: the view begins at its top.
    void begunAnew();
    void allWanted();

protected:
    void onInit() override;
    void onReady() override;

private:
    // Now, or when the shelf is next looked at.
    void loadNow();
    void loadSoon();
    PageTask<> load();
    PageTask<> showChosenGroup();
    void show(qint64 groupId);
    // Shows the group as the user's choice.
    void open(const BookGroup& group);
    void followUpgrades();

    BookList m_books;
    ShelfFilter m_filter;
    ShelfNotice m_notice;
    ShelfUpdater m_updater;
    ShelfEditor m_editor {m_books, m_updater};
    bool m_inSight = true;
    bool m_stale = false;
    QList<BookGroupPtr> m_groups;
    QList<qint64> m_hiddenGroups;
    qint64 m_groupId = PresetGroup::all;
    QString m_keyword;
    // The group, search and order by which the books in view were asked for.
    std::tuple<qint64, QString, std::optional<Collation>> m_shown;
    std::shared_ptr<MyProgress> m_upgrade;
    std::vector<QPropertyNotifier> m_migrating;
    Reload m_reload {this, &ShelfLogic::load, QStringLiteral("loading the shelf")};
};

}
