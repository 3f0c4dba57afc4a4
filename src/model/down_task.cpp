#include "model/down_task.h"

#include "base/enum_names.h"
#include "base/file_ext.h"
#include "base/file_name.h"
#include "base/import_types.h"
#include "base/regex.h"
#include "base/save_file.h"
#include "base/string_ext.h"
#include "settings/own_path.h"

#include <QDateTime>
#include <QFileInfo>
#include <QUuid>

namespace reader {

namespace {

double progressOf(const DownTaskFields& task)
{
    return task.totalUnitCount <= 0 ? -1 : std::min(1.0, double(task.completedUnitCount) / double(task.totalUnitCount));
}

// What follows the last separator, so that no name leads out of its folder.
QString lastPart(const QString& path) { return path.mid(std::max(path.lastIndexOf('/'), path.lastIndexOf('\\')) + 1); }

// Older sites escape their names in another charset than UTF-8.
QString nameIn(const QString& address)
{
    static const Regex escaped(QStringLiteral("(?:[^%]|%[0-9A-Fa-f]{2})+"));
    const QString name = StringExt::urlDecoded(address);
    const bool isOther = name == address && address.contains('%') && escaped.matchesWhole(address);
    return isOther ? fileNameOf(QByteArray::fromPercentEncoding(address.toUtf8())) : name;
}

// What follows in the address, such as a signature, would hide the kind of a file that the program reads.
QString nameOf(const QString& url)
{
    static const Regex end(QStringLiteral("[?#].*"));
    const QStringList kinds = ImportTypes::supportedExtensions();
    const QString path = end.replace(url, QString());
    if (FileExt::belongTo(path, kinds))
        return nameIn(lastPart(path));
    // Of "down.php?file=a.txt" what is given counts.
    return nameIn(lastPart(FileExt::belongTo(url, kinds) ? url.sliced(url.lastIndexOf('=') + 1) : url));
}

// File systems take 255 bytes; some are left for a number and for what marks an unfinished file. The extension stays.
QString shortened(const QString& name)
{
    constexpr qsizetype kBytes = 200;
    constexpr qsizetype kLongestExtension = 12;
    if (name.toUtf8().size() <= kBytes)
        return name;
    const qsizetype dot = name.lastIndexOf('.');
    const QString extension = dot > 0 && name.size() - dot <= kLongestExtension ? name.mid(dot) : QString();
    QString start = name.left(kBytes);
    while ((start + extension).toUtf8().size() > kBytes)
        start.chop(start.back().isLowSurrogate() ? 2 : 1);
    return start + extension;
}

// The extension counts from the last dot, unless the name begins with it.
QString numbered(const QString& name, int number)
{
    const qsizetype dot = name.lastIndexOf('.');
    const qsizetype end = dot > 0 ? dot : name.size();
    return QStringLiteral("%1(%2)%3").arg(name.left(end), QString::number(number), name.mid(end).toLower());
}

}

DownTask::DownTask(DownTaskFields fields) : DownTaskFields(std::move(fields)), progress(progressOf(*this)) { }

DownTaskPtr DownTask::empty()
{
    const qint64 now = QDateTime::currentMSecsSinceEpoch();
    const auto task = std::make_shared<DownTask>(DownTaskFields {
        .id = QUuid::createUuid().toString(QUuid::WithoutBraces),
        .folder = QStringLiteral("download"),
        .createAt = now,
        .updateAt = now,
    });
    task->progress = 0;
    return task;
}

DownTaskPtr DownTask::fromUrl(const QString& url, const QStringList& takenNames, const QString& fileName)
{
    const auto task = empty()->copyWith();
    QString name = shortened(lastPart(fileName.isEmpty() ? nameOf(url) : fileName));
    if (name.isEmpty() || name == QStringLiteral(".") || name == QStringLiteral(".."))
        name = task->id;
    const auto isTaken = [&](const QString& name) {
        return takenNames.contains(name) || QFileInfo(Folder(task->folder).filePath(name)).isFile();
    };
    task->url = url;
    task->fileName = name;
    for (int number = 1; isTaken(task->fileName); ++number)
        task->fileName = numbered(name, number);
    return task;
}

DownTaskPtr DownTask::copyWith(const std::optional<QString>& fileName) const
{
    const auto copy = std::make_shared<DownTask>(static_cast<const DownTaskFields&>(*this));
    copy->fileName = fileName.value_or(this->fileName);
    return copy;
}

QString DownTask::filePath() const
{
    // Its row may come from somebody else's backup, and the file is written, renamed and deleted.
    const bool isOwn = folder == QLatin1String("download") || folder == QLatin1String("own");
    const QString path = isOwn ? ownPath(Folder(folder), fileName) : QString();
    if (path.isEmpty())
        throw Error("no place for a download: " + folder + '/' + fileName);
    return path;
}

std::optional<QString> DownTask::delete_() const
{
    try {
        const QString path = filePath();
        QFile::remove(unfinishedPath(path));
        if (QFileInfo(path).isFile() && QFile::remove(path))
            return path;
    } catch (const std::exception&) {
        // Without its folder there is no file either, and one elsewhere is none of ours.
    }
    return std::nullopt;
}

Json DownTask::toJson() const
{
    Json bytes;
    if (resumeData) {
        bytes = Json::array();
        for (const char byte : *resumeData)
            bytes.push_back(quint8(byte));
    }
    return {{"id", id}, {"url", url}, {"folder", folder}, {"fileName", fileName}, {"bookUrl", bookUrl},
        {"totalUnitCount", totalUnitCount}, {"completedUnitCount", completedUnitCount}, {"status", enumName(status)},
        {"resumeData", bytes}, {"createAt", createAt}, {"updateAt", updateAt}, {"completeAt", completeAt}};
}

}
