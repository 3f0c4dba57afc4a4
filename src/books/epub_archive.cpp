#include "books/epub_archive.h"

#include "base/archive.h"
#include "base/string_ext.h"

#include <QFileInfo>
#include <QSet>

namespace reader {

namespace {

// Far above the longest novels, which hardly grow to ten times their size. Each byte takes many once it is parsed.
qint64 limitOf(const QString& path) { return std::clamp<qint64>(20 * QFileInfo(path).size(), 8'000'000, 150'000'000); }

QString keyOf(const QString& name) { return StringExt::urlDecoded(name).toLower(); }

}

void EpubArchive::read(const QStringList& names)
{
    QSet<QString> keys;
    for (const QString& name : names)
        keys.insert(keyOf(name));
    const auto files = readZip(m_path, [&](const QString& name) { return keys.contains(keyOf(name)); }, limitOf(m_path));
    for (const auto& [name, bytes] : files.asKeyValueRange())
        m_files[name] = m_byKey[keyOf(name)] = bytes;
}

QByteArray EpubArchive::file(const QString& name) const
{
    const auto exact = m_files.constFind(name);
    return exact == m_files.constEnd() ? m_byKey.value(keyOf(name)) : *exact;
}

}
