// What a source offers to discover: its categories, each with its books.
#pragma once

#include "base/reload.h"
#include "screens/discovery/child_books_logic.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class DiscoveryLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    // The source's name; empty while there is none.
    Q_PROPERTY(QString source READ source NOTIFY sourceChanged)
    // A ChildBooksLogic for each category, and the place of the one in view.
    Q_PROPERTY(QList<QObject*> children READ children NOTIFY sourceChanged)
    Q_PROPERTY(int tab READ tab WRITE setTab NOTIFY tabChanged)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)

public:
    QString source() const { return m_source ? m_source->bookSourceName : QString(); }
    QList<QObject*> children() const;
    int tab() const { return m_tab; }
    void setTab(int tab);
    Reload* reload() { return &m_reload; }

    // Lets the user pick another source.
    Q_INVOKABLE void chooseSource();

signals:
    void sourceChanged();
    void tabChanged();

protected:
    void onReady() override;

private:
    // The preferred source, or the best one that has categories.
    PageTask<> changeDiscovery();
    void show(const BookSourcePtr& source);

    BookSourcePtr m_source;
    std::vector<std::unique_ptr<ChildBooksLogic>> m_children;
    int m_tab = 0;
    // Sources change one by one while they are tested.
    Reload m_reload {this, &DiscoveryLogic::changeDiscovery, QStringLiteral("looking for something to discover")};
};

}
