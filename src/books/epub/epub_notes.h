// The numbers of a book's notes. The mark in the text and the note itself show the same one, also where the mark is a picture.
#pragma once

#include "base/html.h"

#include <QHash>

namespace reader {

class EpubNotes {
public:
    // Called before the page is written. `file` is its name in the book: notes may stand in another one.
    void readMarks(const QString& file, const HtmlNode& page);

    bool isMark(const HtmlNode& link) const { return m_marks.contains(link.raw()); }
    // What a mark shows; empty for a picture that leads back from a note.
    QString markOf(const HtmlNode& link) const { return m_marks.value(link.raw()); }
    // Whether a mark leads to the element.
    bool isNote(const HtmlNode& node) const { return !numberOf(node).isEmpty(); }
    // "1. …", where the mark's picture holds the note itself, as for some programs.
    const QStringList& heldNotes() const { return m_heldNotes; }
    // What has to be put before a note, which may have its number in its text.
    QString missingNumberOf(const HtmlNode& node) const;

private:
    QString numberOf(const HtmlNode& node) const;
    bool isInNote(const HtmlNode& node) const;

    QString m_file;
    // What each mark of the page that is read shows.
    QHash<const void*, QString> m_marks;
    QStringList m_heldNotes;
    // The notes' numbers by file and id, as links name them.
    QHash<QString, QString> m_numbers;
};

// The number that a list or a note begins with in its text: "3" for "[3] See …".
QString ownNumberOf(const HtmlNode& node);

}
