/*
 * Works out the slider's range, position and titles from the page in view, and turns the reader to
 * where it is dropped. Pages and chapters count from 0 in the reader and from 1 on the slider, so
 * `value` adds one, and `drop` and chapterTitle take it off. From `drag` until `turn` has
 * finished, m_value stands in for the reader's place.
 */
#include "reader/panels/chapter_slider.h"

#include "reader/reader3rd_logic.h"
#include "settings/prefs_read_control.h"

#include <cmath>

namespace reader {

namespace {
// The last stop may lie a hair below its number.
int whole(double value) { return int(std::floor(value + 1e-6)); }
}

ChapterSlider::ChapterSlider(Reader3rdLogic& reader) : ReaderPart(reader)
{
    connect(&reader, &Reader3rdLogic::pageChanged, this, &ChapterSlider::changed);
    connect(&reader, &Reader3rdLogic::bookChanged, this, &ChapterSlider::changed);
    connect(&reader.place, &Read3rdPlace::moved, this, &ChapterSlider::changed);
    // This preference switches the slider between pages and chapters, which changes its range and
    // value at once.
    m_slidePage = PrefsReadControl::slidePage.onChange([this] { emit changed(); });
    m_cover = PrefsReadControl::cover.onChange([this] { emit changed(); });
}

ReaderPageData ChapterSlider::page() const { return m_reader.content.getCurData().value_or(m_reader.curPage()); }

int ChapterSlider::count() const
{
    const ReaderPageData data = page();
    const qint64 pages = data.imageColumns ? data.imageColumns->size() : data.pageTotal;
    // At least 1, so that a chapter without pages yet still gives a valid range.
    return std::max(1, int(PrefsReadControl::slidePage() ? pages : data.chTotal));
}

int ChapterSlider::value() const
{
    const ReaderPageData data = page();
    // One is added only to the reader's number: page 4 is shown as 5, while m_value already counts
    // from 1.
    const double value = m_value.value_or(double(PrefsReadControl::slidePage() ? m_reader.place.numberOf(data) : data.chIdx) + 1);
    return std::max(1, std::min(whole(value), count()));
}

QString ChapterSlider::chapterTitle(double value) const
{
    const ChapterPtr chapter = m_reader.content.chapterAt(whole(value) - 1);
    return chapter ? chapter->title : QString();
}

QString ChapterSlider::title() const
{
    if (!m_isDragged)
        return m_reader.chapterTitle();
    return PrefsReadControl::slidePage() ? label(*m_value) : chapterTitle(*m_value);
}

bool ChapterSlider::hasPrevChapter() const
{
    return m_reader.book()->totalChapterNum >= 1 && page().chIdx > (PrefsReadControl::cover() ? -1 : 0);
}

bool ChapterSlider::hasNextChapter() const
{
    const qint64 total = m_reader.book()->totalChapterNum;
    // With the cover preference there is a place before the first chapter and one behind the last:
    // of 10 chapters, index 9 then still has a next one.
    return total >= 1 && page().chIdx < (PrefsReadControl::cover() ? total : total - 1);
}

void ChapterSlider::drag(double value)
{
    m_value = value;
    m_isDragged = true;
    emit changed();
}

void ChapterSlider::drop(double value)
{
    m_isDragged = false;
    const int target = whole(value) - 1;
    const bool isPage = PrefsReadControl::slidePage();
    const ReaderPageData data = page();
    // Out of range, or on the page in view, there is nothing to turn to, and the slider goes back.
    // A drop on the chapter in view still turns.
    if (target < 0 || target >= count() || (isPage && target == m_reader.place.numberOf(data))) {
        m_value.reset();
    } else {
        m_value = value;
        // Pictures are addressed in steps of kPicturePlaces: a drop at 5 asks for 4 *
        // kPicturePlaces.
        const int place = data.imageColumns ? target * kPicturePlaces : target;
        start(isPage ? turn(data.chIdx, place) : turn(target, {}), QStringLiteral("turning to where the slider is"));
    }
    emit changed();
}

// The slider stays where it was put: it would jump back and forth if it followed the page in view meanwhile.
PageTask<> ChapterSlider::turn(qint64 chapter, std::optional<qint64> page)
{
    co_await m_reader.action.toChapterAt(chapter, page);
    // A new drag has begun while the page was turning: m_value belongs to it now, and `title`
    // reads it.
    if (m_isDragged)
        co_return;
    m_value.reset();
    emit changed();
}

QString ChapterSlider::label(double value) const { return QString::number(whole(value)) + '/' + QString::number(count()); }

QString ChapterSlider::spokenValue(double value) const
{
    // Falls back to the numbers if there is no such chapter or its title is empty.
    const QString title = PrefsReadControl::slidePage() ? QString() : chapterTitle(value);
    return title.isEmpty() ? label(value) : title;
}

}
