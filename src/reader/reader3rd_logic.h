// The reading screen: the book that is open, and what its pages, bars and panels show. What it does lies in its parts, each
// with a file of its own. Flip, theme, frame, place and content, in this order, each use only those before them and tell those
// above by signals; the other parts may use the whole reader.
#pragma once

#include "books/followed_book.h"
#include "model/cache_book.h"
#include "reader/flip/flip_controller.h"
#include "reader/panels/bookmark3rd_logic.h"
#include "reader/panels/chapter_slider.h"
#include "reader/panels/fts_logic.h"
#include "reader/panels/read3rd_panel.h"
#include "reader/read3rd_action.h"
#include "reader/read3rd_content.h"
#include "reader/read3rd_event.h"
#include "reader/read3rd_frame.h"
#include "reader/read3rd_gesture.h"
#include "reader/read3rd_place.h"
#include "reader/read3rd_selection.h"
#include "reader/read3rd_speech.h"
#include "reader/read3rd_system.h"
#include "reader/read3rd_wake.h"
#include "reader/theme/read3rd_theme.h"
#include "reader/theme/theme_editor.h"
#include "screens/rules/replace_rule_list.h"
#include "ui/books/toc_logic.h"
#include "ui/navigation/logic.h"
#include "ui/navigation/open_reader.h"

#include <qqmlregistration.h>

namespace reader {

class Reader3rdLogic : public Logic, public OpenReader {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(reader::FlipController* flip READ flipController CONSTANT)
    Q_PROPERTY(reader::Read3rdAction* action READ actionPart CONSTANT)
    Q_PROPERTY(reader::Read3rdFrame* frame READ framePart CONSTANT)
    Q_PROPERTY(reader::Read3rdPanel* panel READ panelPart CONSTANT)
    Q_PROPERTY(reader::Read3rdPlace* place READ placePart CONSTANT)
    Q_PROPERTY(reader::Read3rdSelection* selection READ selectionPart CONSTANT)
    Q_PROPERTY(reader::Read3rdSpeech* speech READ speechPart CONSTANT)
    Q_PROPERTY(reader::Read3rdSystem* system READ systemPart CONSTANT)
    Q_PROPERTY(reader::Read3rdTheme* theme READ themePart CONSTANT)
    Q_PROPERTY(reader::ThemeEditor* themeEditor READ themeEditorPart CONSTANT)
    Q_PROPERTY(reader::ChapterSlider* slider READ sliderPart CONSTANT)
    Q_PROPERTY(reader::Read3rdWake* wake READ wakePart CONSTANT)
    Q_PROPERTY(reader::TocLogic* toc READ tocPart CONSTANT)
    Q_PROPERTY(reader::Bookmark3rdLogic* bookmarks READ bookmarksPart CONSTANT)
    Q_PROPERTY(reader::FtsLogic* fts READ ftsPart CONSTANT)
    Q_PROPERTY(reader::ReplaceRuleList* rules READ rulesPart CONSTANT)

    Q_PROPERTY(QVariant book READ bookValue NOTIFY bookChanged)
    Q_PROPERTY(QString bookName READ bookName NOTIFY bookChanged)
    Q_PROPERTY(bool hasChapters READ hasChapters NOTIFY tocChanged)
    Q_PROPERTY(bool inShelf READ isInShelf NOTIFY bookChanged)
    Q_PROPERTY(bool inBookmark READ isInBookmark NOTIFY bookmarkChanged)
    Q_PROPERTY(reader::ReaderPageData curPage READ curPage NOTIFY pageChanged)
    Q_PROPERTY(QString chapterTitle READ chapterTitle NOTIFY pageChanged)
    Q_PROPERTY(QString progressText READ progressText NOTIFY pageChanged)
    Q_PROPERTY(QString placeText READ placeText NOTIFY pageChanged)

public:
    Reader3rdLogic();
    ~Reader3rdLogic() override;

    // The reader's own copy, and always the same book. Another one gets a page of its own in place of this one.
    BookPtr book() const override { return m_book; }
    void setBook(BookPtr book) override;
    void openAt(BookPtr book, std::optional<qint64> chapter, std::optional<double> progress) override;
    void readOn() override { panel.home(); }
    void toChapterAtProgress(qint64 chapter, double progress) override;

    QString bookUrl() const { return m_book->bookUrl; }
    // After Chinese conversion, once that is done.
    QString bookName() const { return m_book->pureName.value_or(m_book->name); }
    bool hasChapters() const { return !m_book->chapters.isEmpty(); }
    bool isTextBook() const { return m_book->type == BookType::novel; }
    bool isInShelf() const { return m_book->shelf; }
    bool isInBookmark() const { return m_inBookmark; }
    void setInBookmark(bool inBookmark);

    const ReaderPageData& curPage() const { return content.curPage(); }
    QString chapterTitle() const { return content.curChapter()->title; }
    QString progressText() const { return curPage().progress(); }
    // Where a turn has led, for those who can't see it.
    QString placeText() const;
    const QString& ftsKeyword() const { return m_ftsKeyword; }
    void setFtsKeyword(const QString& keyword);

    BookSourcePtr bookSource;

private:
    // Made before the parts, which look at it.
    FollowedBook m_book {BookUse::read};

public:
    FlipController flip;
    Read3rdTheme theme;
    Read3rdFrame frame;
    Read3rdPlace place;
    Read3rdContent content;
    Read3rdAction action;
    Read3rdPanel panel;
    Read3rdSystem system;
    Read3rdWake wake;
    Read3rdEvent events;
    Read3rdGesture gesture;
    Read3rdSelection selection;
    Read3rdSpeech speech;
    ThemeEditor themeEditor;
    ChapterSlider slider;
    TocLogic toc;
    Bookmark3rdLogic bookmarks;
    FtsLogic fts;
    ReplaceRuleList rules;

signals:
    void bookChanged();
    void bookmarkChanged();
    void pageChanged();
    void marksChanged();
    // The table of contents has other chapters, titles or marks.
    void tocChanged();

protected:
    void onInit() override;
    void onReady() override;
    void onClose() override;
    // Leaving goes through the reader's own way out, which may ask about the shelf.
    bool onBack() override;

private:
    FlipController* flipController() { return &flip; }
    Read3rdAction* actionPart() { return &action; }
    Read3rdFrame* framePart() { return &frame; }
    Read3rdPanel* panelPart() { return &panel; }
    Read3rdPlace* placePart() { return &place; }
    Read3rdSelection* selectionPart() { return &selection; }
    Read3rdSpeech* speechPart() { return &speech; }
    Read3rdSystem* systemPart() { return &system; }
    Read3rdTheme* themePart() { return &theme; }
    ThemeEditor* themeEditorPart() { return &themeEditor; }
    ChapterSlider* sliderPart() { return &slider; }
    Read3rdWake* wakePart() { return &wake; }
    TocLogic* tocPart() { return &toc; }
    Bookmark3rdLogic* bookmarksPart() { return &bookmarks; }
    FtsLogic* ftsPart() { return &fts; }
    ReplaceRuleList* rulesPart() { return &rules; }
    QVariant bookValue() const { return QVariant::fromValue(m_book.book()); }

    void goOnFrom(const Reader3rdLogic& former);
    // The reader's own from now on.
    void take(const BookPtr& book);
    PageTask<> begin();
    // Others have changed the book, or the reader has.
    void onBook(const BookFields& before);
    PageTask<> convertNames();
    PageTask<> startRecord();
    PageTask<> loadBookValues();
    PageTask<> upgradeChapters(QString bookUrl);
    void scheduleResize();

    // Opened at a given place, not where the book was left.
    bool m_isPlaced = false;
    bool m_inBookmark = false;
    // Words that are marked on the pages.
    QString m_ftsKeyword;
    Reload m_values {this, &Reader3rdLogic::loadBookValues, QStringLiteral("loading a book's values")};
    QTimer m_resizing;
    // For how many columns, and of which size, the pages are laid out.
    std::pair<int, QSizeF> m_layout;
    TimeLimit m_longLoad {[this] { start(events.onLongLoadEvent(), QStringLiteral("warning of a slow book")); }};
};

}
