#include "books/epub/epub_archive.h"

#include "base/archive.h"
#include "base/string_ext.h"

#include <QSet>

namespace reader {

namespace {

// Far above the longest books. Each byte takes many once it is parsed.
constexpr qint64 kMostBytes = 150'000'000;

QString keyOf(const QString& name) { return StringExt::urlDecoded(name).toLower(); }

QString keyInAnyFolder(const QString& name) { return keyOf(name).section(u'/', -1); }

}

EpubArchive::EpubArchive(QString path) : m_path(std::move(path))
{
    const QStringList names = archiveFileNames(m_path);
    for (const QString& name : names) {
        m_names[keyOf(name)] = name;
        m_namesAnywhere.insert(keyInAnyFolder(name), name);
    }
    for (const QString& name : names)
        m_names[name] = name;
}

QString EpubArchive::find(const QString& name) const
{
    const QString found = m_names.value(name, m_names.value(keyOf(name)));
    const QStringList others = found.isEmpty() ? m_namesAnywhere.values(keyInAnyFolder(name)) : QStringList();
    return others.size() == 1 ? others.first() : found;
}

void EpubArchive::read(const QStringList& names)
{
    QSet<QString> keys;
    for (const QString& name : names)
        keys.insert(keyOf(name));
    const auto files = readZip(m_path, [&](const QString& name) { return keys.contains(keyOf(name)); }, kMostBytes);
    for (const auto& [name, bytes] : files.asKeyValueRange())
        m_files[name] = m_byKey[keyOf(name)] = bytes;
}

QByteArray EpubArchive::file(const QString& name) const
{
    const auto exact = m_files.constFind(name);
    return exact == m_files.constEnd() ? m_byKey.value(keyOf(name)) : *exact;
}

}
