// The text that the user has selected on a page, and what the menu beside it does with it.
#pragma once

#include "base/task.h"
#include "books/reader_line.h"
#include "model/chapter.h"

#include <QObject>
#include <QPointer>
#include <QVariant>
#include <qqmlregistration.h>

namespace reader {

class Reader3rdLogic;

class Read3rdSelection : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")
    Q_PROPERTY(bool exists READ exists NOTIFY changed)
    Q_PROPERTY(QString chapter READ chapter NOTIFY changed)
    Q_PROPERTY(int from READ from NOTIFY changed)
    Q_PROPERTY(int to READ to NOTIFY changed)

public:
    explicit Read3rdSelection(Reader3rdLogic& reader);

    bool exists() const { return m_span.start < m_span.end; }
    // The address of the chapter in whose text the span counts.
    QString chapter() const { return m_chapter ? m_chapter->url : QString(); }
    const TextSpan& span() const { return m_span; }
    int from() const { return int(m_span.start); }
    int to() const { return int(m_span.end); }
    QString text() const;

    // The word at a place of the chapter's text; then on to another place. Views that show the chapter otherwise than in
    // its lines give the text in which they count.
    Q_INVOKABLE void begin(const QString& chapter, int offset, const QString& shownText = {});
    Q_INVOKABLE void extendTo(int offset);
    Q_INVOKABLE bool covers(const QString& chapter, int offset) const;
    Q_INVOKABLE void selectPage();
    Q_INVOKABLE void copy() const;
    void hideContextMenu();

    // The keys of the texts in the menu, without what this program can't do yet.
    Q_INVOKABLE QStringList actions() const;
    Q_INVOKABLE void onMenuAction(const QString& key);

signals:
    void changed();

private:
    void set(TextSpan span);
    QString chapterText() const;
    bool isInTitle() const;
    void searchBook(const QString& text);
    static Task<> search(QString text);
    static Task<> lookUp(QString text);

    Reader3rdLogic& m_reader;
    // Itself: it may get another address while its text is selected.
    ChapterPtr m_chapter;
    QString m_shownText;
    TextSpan m_span;
    // What the long press has hit stays selected, wherever the pointer goes.
    TextSpan m_word;
};

}
