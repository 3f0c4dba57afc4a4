/*
 * Takes the uploaded files out of a multipart form. The form is mapped into memory and walked from
 * one delimiter to the next; a part with a usable file name is written to disk, others are passed
 * over. A form that breaks off throws midway, and the files written until then stay in the
 * caller's folder.
 */
#include "server/form_files.h"

#include "base/save_file.h"
#include "base/task.h"

#include <QDir>
#include <QFileInfo>

namespace reader {

namespace {

// Names of files end at 255 bytes, and copies in the making have longer ones.
constexpr qsizetype kLongestName = 200;

QByteArray boundaryOf(const QByteArray& contentType)
{
    // Searched in lower case but cut from the original, because the boundary itself is
    // case-sensitive.
    const qsizetype at = contentType.toLower().indexOf("boundary=");
    QByteArray boundary = at < 0 ? QByteArray() : contentType.sliced(at + 9).split(';').first().trimmed();
    if (boundary.startsWith('"') && boundary.endsWith('"') && boundary.size() > 1)
        boundary = boundary.sliced(1, boundary.size() - 2);
    if (boundary.isEmpty())
        throw Error(QStringLiteral("the form names no boundary"));
    return boundary;
}

// The file's name in the headers of a form's part.
QByteArray fileNameIn(const QByteArray& headers)
{
    for (const QByteArray& line : headers.split('\n')) {
        const qsizetype at = line.indexOf("filename=\"");
        if (at >= 0 && line.toLower().startsWith("content-disposition:"))
            return line.sliced(at + 10).split('"').first();
    }
    return {};
}

}

QString sentFileName(const QByteArray& name)
{
    QString text = QString::fromUtf8(name);
    // Drops the sender's folders, with either slash: "books\a.txt" becomes "a.txt". Without a
    // slash both searches give -1, and the whole name stays.
    text = text.sliced(std::max(text.lastIndexOf(u'/'), text.lastIndexOf(u'\\')) + 1);
    text.removeIf([](QChar c) { return c.category() == QChar::Other_Control; });
    if (text == u"." || text == u"..")
        return {};
    const qsizetype dot = text.lastIndexOf(u'.');
    const QString ending = dot > 0 && text.size() - dot <= 12 ? text.sliced(dot) : QString();
    text.chop(ending.size());
    // The limit counts UTF-8 bytes: 100 characters of three bytes with ".txt" are cut to 65, which
    // makes 199. The ending has at most 12 UTF-16 units, so the text can't run empty here. A
    // surrogate pair goes as a whole.
    while (text.toUtf8().size() + ending.toUtf8().size() > kLongestName)
        text.chop(text.back().isLowSurrogate() ? 2 : 1);
    return text + ending;
}

QStringList saveFormFiles(QFile& form, const QByteArray& contentType, const QString& folder)
{
    const QByteArray delimiter = "\r\n--" + boundaryOf(contentType);
    const uchar* bytes = form.map(0, form.size());
    if (!bytes)
        throw Error(QStringLiteral("the form is empty"));
    const QByteArrayView body(bytes, form.size());
    const auto find = [&](const QByteArray& text, qsizetype from) {
        const qsizetype at = body.indexOf(text, from);
        if (at < 0)
            throw Error(QStringLiteral("the form isn't whole"));
        return at;
    };

    QStringList paths;
    // The first delimiter may open the form without the line break before it, hence the 2 bytes
    // less.
    qsizetype at = body.startsWith(delimiter.sliced(2)) ? delimiter.size() - 2 : find(delimiter, 0) + delimiter.size();
    while (!body.sliced(at).startsWith("--")) {
        const qsizetype headers = find("\r\n", at);
        const qsizetype content = find("\r\n\r\n", headers) + 4;
        // Starts 2 bytes early, since with an empty file the blank line's own break begins the
        // delimiter. The end then lies before the content, and the size is held at 0.
        const qsizetype end = find(delimiter, content - 2);
        const QString name = sentFileName(fileNameIn(body.sliced(headers, content - headers).toByteArray()));
        if (!name.isEmpty()) {
            // A numbered folder for each file keeps two of the same name apart: "0/a.txt" and
            // "1/a.txt".
            const QString own = folder + '/' + QString::number(paths.size());
            QDir().mkpath(own);
            paths.append(own + '/' + name);
            saveFile(paths.last(), body.sliced(content, std::max<qsizetype>(end - content, 0)));
        }
        at = end + delimiter.size();
    }
    return paths;
}

}
