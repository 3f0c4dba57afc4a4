/*
 * Works out what others read off a page, such as its progress, its view and its pictures, and
 * finds the page for a place in a chapter. The searches need the pages in the order of their
 * starts. A share of the chapter is first turned into a place in its text, then looked up like any
 * other place.
 */
#include "reader/pages/page_data.h"

#include "base/enum_names.h"

#include <cmath>

namespace reader {

QString ReaderPageData::progress() const
{
    const auto atLeastOne = [](qint64 number) { return double(std::max<qint64>(number, 1)); };
    const double chapters = atLeastOne(chTotal);
    // The chapter's part is scaled to its share of the book: 250 of 1000 in the third of ten
    // chapters makes 0.025 + 0.2, so 22.50%. The front cover's -1 would fall below zero and is
    // held at 0.
    const double percent = std::max(0.0, (double(start) / atLeastOne(total) / chapters + double(chIdx) / chapters) * 100);
    return QString::number(pageIdx + 1) + '/' + QString::number(std::max<qint64>(pageTotal, 1)) + ' '
        + QString::number(percent, 'f', 2) + '%';
}

QString ReaderPageData::view() const
{
    // A cover is shown as one whatever its state.
    if (fabric != BookFabric::content)
        return enumName(fabric);
    if (!isNormal())
        return enumName(state);
    return htmlColumns ? QStringLiteral("html") : imageColumns ? QStringLiteral("images") : QStringLiteral("text");
}

QVariantList ReaderPageData::images() const
{
    QVariantList images;
    for (const ReaderImage& image : imageColumns ? *imageColumns : QList<ReaderImage>()) {
        QVariantMap headers;
        for (const auto& [name, value] : image.headers)
            headers[name] = value;
        images.append(QVariantMap {{"url", image.url}, {"headers", headers}});
    }
    return images;
}

qint64 pageAt(const ReaderPages& pages, qint64 place)
{
    // With starts 0, 300 and 650, place 400 finds number 2 as the first later page, so the answer
    // is 1. A place before them all, or an empty list, gives 0.
    const auto later = std::ranges::upper_bound(pages, place, {}, &ReaderPageData::start);
    return std::max<qint64>(later - pages.begin() - 1, 0);
}

std::optional<qint64> pageIdxAtProgress(const ReaderPages& pages, double progress)
{
    // NaN and infinity have no defined value as an integer.
    if (!std::isfinite(progress) || pages.isEmpty())
        return {};
    return pageAt(pages, qint64(progress * double(pages.last().total)));
}

QString ReaderPageData::toString() const
{
    const auto count = [](const auto& list) { return QString::number(list ? list->size() : 0); };
    const auto number = [](qint64 value) { return QString::number(value); };
    return u"ReaderPageData{state: ReaderPageState."_qs + enumName(state) + u", chIdx: "_qs + number(chIdx) + u", pageIdx: "_qs
        + number(pageIdx) + u", chTotal: "_qs + number(chTotal) + u", pageTotal: "_qs + number(pageTotal) + u", start: "_qs
        + number(start) + u", end: "_qs + number(end) + u", total: "_qs + number(total) + u", chTitle: "_qs + chTitle
        + u", chUrl: "_qs + chUrl + u", columns: "_qs + count(columns) + u", htmlColumns: "_qs + count(htmlColumns)
        + u", imageColumns: "_qs + count(imageColumns) + '}';
}

}
