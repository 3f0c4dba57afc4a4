/*
 * Holds the tickable items of a dialog together with their sizes, which arrive later and
 * separately for the local library and the net disk. Each change of the items goes through the
 * record list and is followed by changed, so that the sums, computed afresh at each read, are read
 * again.
 */
#include "screens/backup/doc_choice.h"

#include "settings/num_ext.h"
#include "settings/trans.h"

#include <numeric>

namespace reader {

namespace {

// Empty while there is nothing to measure.
QString sizesOf(const DocItem& item)
{
    QString sizes;
    if (item.localSize > 0)
        sizes += " (" + IntExt::byteDescription(item.localSize) + ')';
    if (item.remoteSize > 0)
        sizes += ' ' + Trans::tr("backup_netdisk_cloud") + '(' + IntExt::byteDescription(item.remoteSize) + ')';
    return sizes;
}

}

DocChoice::DocChoice(const QList<DocItem>& items, QObject* parent)
    : QObject(parent)
    , m_items {{"path", &DocItem::path}, {"title", &DocItem::title}, {"tips", &DocItem::tips}, {"ticked", &DocItem::checked},
          {"fixed", &DocItem::readonly}, {"sizes", sizesOf}}
{
    m_items.setRecords(items);
}

void DocChoice::begin(QList<DocItem> items)
{
    // The list comes by value because begin() without arguments passes the records of this same
    // object, which are replaced here.
    m_items.setRecords(items);
    m_clean = true;
    m_cleanNote.clear();
    m_all = false;
    emit changed();
}

void DocChoice::changeAll(const std::function<void(DocItem&)>& change)
{
    QList<DocItem> items = this->items();
    std::ranges::for_each(items, change);
    m_items.setRecords(items);
    emit changed();
}

void DocChoice::setLocalFiles(const QList<LibraryFile>& files)
{
    changeAll([&](DocItem& item) { item.localSize = DocItem::sizeOf(item.path, files); });
}

void DocChoice::setRemoteFiles(const std::optional<QList<LibraryFile>>& files, const QString& problem)
{
    m_isRemoteKnown = files.has_value();
    m_problem = problem;
    changeAll([&](DocItem& item) { item.remoteSize = files ? DocItem::sizeOf(item.path, *files) : 0; });
}

QString DocChoice::remoteSize() const
{
    // Three states: a sum once the listing is known, an ellipsis while it is awaited, and nothing
    // when a problem is there to be shown instead.
    if (m_isRemoteKnown)
        return sum(&DocItem::remoteSize);
    return m_problem.isEmpty() ? u"…"_qs : QString();
}

void DocChoice::tick(const QString& path, bool checked)
{
    // A readonly item keeps its tick whatever is asked, here as in setAll().
    m_items.change(path, [checked](DocItem& item) { item.checked = item.readonly ? item.checked : checked; });
    emit changed();
}

void DocChoice::setAll(bool all)
{
    m_all = all;
    changeAll([all](DocItem& item) { item.checked = item.readonly ? item.checked : all; });
}

QString DocChoice::sum(qint64 DocItem::* size) const
{
    // Ticked items of 300 and 200 bytes beside an unticked one of 500 give 500. The start value is
    // a qint64 because std::accumulate adds in its type, and an int would be too small for large
    // libraries.
    const auto add = [size](qint64 sum, const DocItem& item) { return item.checked ? sum + item.*size : sum; };
    return IntExt::byteDescription(std::accumulate(items().begin(), items().end(), qint64(0), add));
}

}
