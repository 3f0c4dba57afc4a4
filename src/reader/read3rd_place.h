// Where the reader is in the book's text, by its characters: pages have other numbers in every window and font. It is stored
// whenever the pages rest, so that the book opens there however the program ends.
#pragma once

#include "base/reload.h"
#include "model/book_props.h"
#include "reader/flip/flip_controller.h"
#include "reader/theme/read3rd_theme.h"

#include <qqmlregistration.h>

namespace reader {

// Gives the number of the page that is wanted.
using PageFinder = std::function<qint64(const ReaderPages&)>;
// Gives a chapter's text, which takes a while to put together.
using ChapterText = std::function<QString()>;

// A chapter of pictures is one page, whose view counts places in thousandths of a picture.
inline constexpr int kPicturePlaces = 1000;

class Read3rdPlace : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")

public:
    Read3rdPlace(const BookPtr& book, FlipController& flip, const Read3rdTheme& theme);

    // Puts the reader where the book was left.
    void recall();
    // The chapter in view, by its address: its number changes with the table of contents.
    const QString& chapter() const { return m_chapter; }

    // The page in view, or what stands in for it. A place that it holds stays as exact as it is.
    void follow(const ReaderPageData& page);
    void set(const QString& chapter, qint64 offset);
    // Finds the place's words once the chapter has its text.
    void restore(const BookProps::Place& place);
    // The chapters have got other addresses.
    void readdress(const QHash<QString, QString>& urls);
    // Before the pages change: what stands at the top of one that was scrolled.
    void hold();
    // The texts are about to change: the reader stays at the words in view. The chapter then has its new text.
    BookProps::Place rememberWords();
    void findWords(const QString& chapter, const ChapterText& text);
    // A place in a chapter that has no pages yet. It is found once they are there, unless the reader has left the chapter.
    void seek(const QString& chapter, PageFinder find);
    void findSought(const ReaderPages& pages);
    // The page of the chapter that holds the place; none while only its number is known.
    std::optional<qint64> pageIn(const ReaderPages& pages) const;
    // Scrolls the page in view until the place stands at the top.
    void scrollTo(const ReaderPageData& page);
    // How far the next view lies from this one, in pages. Where lines are cut at its edge, less than one: they come again, whole.
    double wayOn(bool backwards) const;

    bool isStored() { return m_saved == now(); }
    // The position can't be stored yet.
    void putOff() { m_saved.reset(); }
    // The book may have been read further on another device, from which the library came meanwhile: then that place stays until
    // the reader turns a page.
    Task<> store();

    // Chapters that are one long page count their places as their view likes.
    Q_INVOKABLE int in(const QString& chapter) const { return chapter == m_chapter ? int(m_offset.value_or(0)) : 0; }
    Q_INVOKABLE void note(const QString& chapter, int offset);
    // The number of the page in view, or of the picture at its top.
    qint64 numberOf(const ReaderPageData& page) const
    {
        return page.imageColumns ? in(page.chUrl) / kPicturePlaces : page.pageIdx;
    }

    // How far into the current chapter the book is to open, until that has pages or another page is in view.
    std::optional<double> pendingProgress;

signals:
    // The place has moved within the page, without a turn.
    void moved();

private:
    struct Saved {
        qint64 chapter;
        qint64 page;
        QString url;
        std::optional<qint64> offset;
        bool operator==(const Saved&) const = default;
    };
    Saved now();
    // The place in the text that the pages show, with all words from there on that they hold.
    std::optional<BookProps::Place> inView(const ReaderPageData& page) const;
    // Takes the place for the stored one, and notes when the reader came there.
    void take(Saved place);
    PageTask<> tellMoved();

    const BookPtr& m_book;
    FlipController& m_flip;
    const Read3rdTheme& m_theme;
    QString m_chapter;
    // The place of the first character in view.
    std::optional<qint64> m_offset;
    bool m_isScrolled = false;
    bool m_isPlacing = false;
    std::optional<std::pair<QString, PageFinder>> m_sought;
    // The place in a text that may have changed since; none while the pages show it as it is.
    std::optional<BookProps::Place> m_before;
    std::optional<Saved> m_saved;
    qint64 m_reachedAt = 0;
    Reload m_moves {this, &Read3rdPlace::tellMoved, QStringLiteral("saving the position")};
};

}
