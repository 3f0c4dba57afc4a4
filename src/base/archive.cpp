/*
 * Unpacks zip and tar files through libarchive, reads and lists zips, and writes them. The
 * functions that open an archive first set a UTF-8 locale for their thread, then walk the entries
 * with helpers that turn libarchive's errors into exceptions. While unpacking, Extraction lets
 * Names decode the entry names and Allowance count down what may still be written; most failures
 * of single files are noted and thrown at the end, so the other files still come out. Writing goes
 * through a callback, which keeps the target's own error for writeZip() to throw.
 */
#include "base/archive.h"
#include "base/charset.h"
#include "base/save_file.h"

#include <QDir>
#include <QFileInfo>
#include <QSet>

#include <archive.h>
#include <archive_entry.h>

#include <array>
#include <clocale>
#include <filesystem>
#include <memory>

namespace reader {

namespace {

// Text compresses to a tenth, an empty database to a hundredth. What grows further is made to fill the disk.
constexpr qint64 kMaxGrowth = 200;
// The floor for small files. Up to 20,000 bytes this decides, above that the factor does: 10,000
// bytes may become 4,000,000 and not 2,000,000.
constexpr qint64 kAlwaysAllowed = 4'000'000;

using Archive = std::unique_ptr<archive, int (*)(archive*)>;

// libarchive gives and takes names in the thread's locale, and gives none that it can't hold.
class Utf8Locale {
public:
    // uselocale() changes the calling thread alone and returns what was set before, so the object
    // must die on the thread that made it. If the locale can't be made, the null pointer leaves
    // the current one in place.
    Utf8Locale() : m_locale(newlocale(LC_CTYPE_MASK, "C.UTF-8", nullptr)), m_before(uselocale(m_locale)) { }
    ~Utf8Locale()
    {
        // The old locale goes back first, because one that is in use must not be freed.
        uselocale(m_before);
        if (m_locale)
            freelocale(m_locale);
    }
    Q_DISABLE_COPY_MOVE(Utf8Locale)

private:
    // Must stay ahead of m_before, whose initializer uses it.
    locale_t m_locale;
    locale_t m_before;
};

// Copies the reason, so the exception stays valid after the archive that held the text is freed.
ArchiveError archiveError(archive* archive, const QString& path)
{
    const auto* reason = archive_error_string(archive);
    return ArchiveError(path + u": "_qs + QString::fromUtf8(reason ? reason : "not readable"));
}

enum class Format { Zip, Tar };

// Formats, filters and options have to be set before the file is opened. The result frees the
// archive by itself, also when this throws.
Archive openArchive(const QString& path, Format format, const char* options = "")
{
    Archive archive(archive_read_new(), archive_read_free);
    if (format == Format::Zip) {
        // Reads the list at the file's end, so that a cut-off file is refused before anything is written.
        archive_read_support_format_zip_seekable(archive.get());
        // An archive without files is that list alone, 22 bytes, which the seekable reader overlooks.
        if (QFileInfo(path).size() == 22)
            archive_read_support_format_zip_streamable(archive.get());
    } else {
        archive_read_support_format_tar(archive.get());
        archive_read_support_filter_gzip(archive.get());
        archive_read_support_filter_bzip2(archive.get());
        archive_read_support_filter_xz(archive.get());
    }
    archive_read_set_options(archive.get(), options);
    if (archive_read_open_filename(archive.get(), QFile::encodeName(path).constData(), 64 * 1024) != ARCHIVE_OK)
        throw archiveError(archive.get(), path);
    return archive;
}

// Returns false at the end. A mere warning, such as a name that can't be converted, still counts
// as an entry. The entry belongs to the archive and is overwritten by the next call.
bool nextEntry(archive* archive, archive_entry** entry, const QString& path)
{
    const auto result = archive_read_next_header(archive, entry);
    if (result == ARCHIVE_EOF)
        return false;
    if (result < ARCHIVE_WARN)
        throw archiveError(archive, path);
    return true;
}

// Zip programs write names in the charset of their country and don't say which, unless it is UTF-8. A few characters don't
// tell it either: all such names are judged together.
class Names {
public:
    Names(const QString& path, Format format) : m_path(path), m_format(format) { }

    // Tries the charset of the name, then GBK, then Latin-1, which has a character for each byte
    // and so can't fail. Backslashes are replaced only after decoding, since in GBK that byte can
    // be the second half of a character.
    QString decode(const QByteArray& name)
    {
        auto text = charset::decodeBytes(name, charsetOf(name));
        if (text.contains(QChar::ReplacementCharacter))
            text = charset::decodeBytes(name, u"gbk"_qs);
        if (text.contains(QChar::ReplacementCharacter))
            text = QString::fromLatin1(name);
        // Some programs put these between folders.
        return text.replace(u'\\', u'/');
    }

private:
    // Plain ASCII reads the same either way, so an archive with only such names is never opened
    // again for judging. Names that aren't in the unmarked set are read as UTF-8.
    QString charsetOf(const QByteArray& name)
    {
        const bool isAscii = std::ranges::all_of(name, [](uchar byte) { return byte < 0x80; });
        if (!isAscii && !m_charset)
            judge();
        return m_unmarked.contains(name) ? *m_charset : u"utf-8"_qs;
    }

    void judge()
    {
        // Set before the work, so that a tar keeps UTF-8 and the judging isn't repeated for each
        // name.
        m_charset = u"utf-8"_qs;
        if (m_format != Format::Zip)
            return;
        // Read as if they were in Latin-1, only names without the mark come out differently.
        const auto plain = openArchive(m_path, m_format);
        const auto latin = openArchive(m_path, m_format, "hdrcharset=ISO-8859-1");
        archive_entry* entry = nullptr;
        archive_entry* other = nullptr;
        QByteArray all;
        // Both readers go through the same file in step, so each pair is the same entry, read
        // under two assumptions.
        while (nextEntry(plain.get(), &entry, m_path) && nextEntry(latin.get(), &other, m_path)) {
            const QByteArray name(archive_entry_pathname(entry));
            if (name != archive_entry_pathname(other)) {
                m_unmarked.insert(name);
                all += name + '\n';
            }
        }
        // The short test comes first, because detection has too little to go by there. It looks at
        // the names of the whole archive, not at each name.
        m_charset = isChineseWord(all) ? u"gbk"_qs : charset::detect(all);
    }

    // One or two characters are too few to detect anything: common Chinese ones are what they are.
    static bool isChineseWord(const QByteArray& names)
    {
        QByteArray marked;
        std::ranges::copy_if(names, std::back_inserter(marked), [](uchar byte) { return byte >= 0x80; });
        // The range of the common characters in GB2312: first byte B0 to D7, second from A1. The
        // bytes CA E9, for example, are 书 and pass.
        const auto isCommon = [&](qsizetype at) {
            return uchar(marked[at]) >= 0xB0 && uchar(marked[at]) <= 0xD7 && uchar(marked[at + 1]) >= 0xA1;
        };
        // The size is checked first, as isCommon() reads the byte after the given one.
        return (marked.size() == 2 && isCommon(0)) || (marked.size() == 4 && isCommon(0) && isCommon(2));
    }

    QString m_path;
    Format m_format;
    QSet<QByteArray> m_unmarked;
    // The charset of the unmarked names. Most zips don't need it.
    std::optional<QString> m_charset;
};

// A folder whose name ended with a backslash passes for a file.
bool isFolder(archive_entry* entry, const QString& name)
{
    return archive_entry_filetype(entry) == AE_IFDIR || name.endsWith(u'/');
}

// The slash at the end matters: without it /out/books2 would count as inside /out/books. The
// folder itself isn't inside. Both paths must be cleaned before, as ".." isn't resolved here.
bool isInside(const QString& path, const QString& folder)
{
    return path.startsWith(folder.endsWith(u'/') ? folder : folder + u'/') && path != folder;
}

// What a file may unpack to.
class Allowance {
public:
    // The smaller of the caller's limit and the one that follows from the file's size holds.
    explicit Allowance(const QString& path, qint64 limit = std::numeric_limits<qint64>::max())
        : m_path(path)
        , m_left(std::min(unpackingLimit(path), limit))
    {
    }

    // Using up the last byte is still allowed; one more throws. Negative sizes count as 0, so that
    // they can't add to what is left.
    void take(qint64 size)
    {
        m_left -= std::max<qint64>(size, 0);
        if (m_left < 0)
            throw UnpackingError(m_path + u": unpacks to far more than its size"_qs);
    }
    qint64 left() const { return m_left; }

private:
    QString m_path;
    qint64 m_left;
};

// One run over one archive. The allowance and the first error are used up by it, so each object
// serves a single call of run().
class Extraction {
public:
    Extraction(const QString& inputPath, Format format, const QString& folder, qint64 limit, const CancelToken& cancel)
        : m_path(inputPath)
        , m_format(format)
        , m_folder(QDir::cleanPath(QDir(folder).absolutePath()))
        , m_names(inputPath, format)
        , m_allowance(inputPath, limit)
        , m_cancel(cancel)
    {
    }

    // Returns what was charged, which is the bytes of the files and 512 for each entry: two files
    // of 1000 and 3000 bytes give 5024.
    qint64 run()
    {
        const qint64 allowed = m_allowance.left();
        // A zip lists its sizes at the end, so one that declares too much is refused before the
        // folder is made. A compressed tar would have to be unpacked to learn them.
        if (m_format == Format::Zip)
            checkDeclaredSizes();
        const auto archive = openArchive(m_path, m_format);
        QDir().mkpath(m_folder);
        archive_entry* entry = nullptr;
        while (nextEntry(archive.get(), &entry, m_path))
            extract(archive.get(), entry);
        // Comes before the general error, so that the caller can tell a file that needs a password
        // from a damaged one.
        if (m_isEncrypted)
            throw EncryptedError(m_firstError);
        if (!m_firstError.isEmpty())
            throw Error(m_firstError);
        return allowed - m_allowance.left();
    }

private:
    void checkDeclaredSizes() const
    {
        // A reader of its own, because an archive is read forwards only and run() needs its start.
        const auto archive = openArchive(m_path, m_format);
        archive_entry* entry = nullptr;
        // Counts on a copy. The real allowance is still whole when the files are written, and is
        // then charged with what they really unpack to.
        for (auto allowance = m_allowance; nextEntry(archive.get(), &entry, m_path);)
            allowance.take(archive_entry_size(entry));
    }

    void extract(archive* archive, archive_entry* entry)
    {
        // Charges each entry, even one without content. With 4,000,000 allowed, an archive of
        // empty files is stopped after 7812 of them.
        m_allowance.take(512);
        const auto* bytes = archive_entry_pathname(entry);
        if (!bytes) {
            fail(m_path + u": "_qs + QString::fromUtf8(archive_error_string(archive)));
            return;
        }
        const auto name = m_names.decode(bytes);
        const auto target = QDir::cleanPath(QDir(m_folder).absoluteFilePath(name));
        // Names with enough ".." or with an absolute path end up outside and are skipped without
        // an error. So is an entry for the folder itself.
        if (!isInside(target, m_folder))
            return;
        const auto parent = QFileInfo(target).path();
        // Links are asked for first, since a hard link in a tar can carry the type of a regular
        // file. Devices, pipes and the like match no branch and are left out.
        if (const auto* link = archive_entry_symlink(entry)) {
            makeLink(parent, target, m_names.decode(link));
        } else if (const auto* original = archive_entry_hardlink(entry)) {
            // Named from the archive's root.
            const auto path = QDir::cleanPath(QDir(m_folder).absoluteFilePath(m_names.decode(original)));
            // Hard links become symbolic ones, with a path from the link's own folder: a/b/x that
            // stands for a/y is written as "../y".
            makeLink(parent, target, QDir(parent).relativeFilePath(path));
        } else if (isFolder(entry, name)) {
            QDir().mkpath(target);
        } else if (archive_entry_filetype(entry) == AE_IFREG) {
            QDir().mkpath(parent);
            m_isEncrypted |= archive_entry_is_data_encrypted(entry) != 0;
            writeFile(archive, target);
        }
    }

    // A link may lie in a folder that is itself a link, so its target is counted from the real folder. The text that
    // is written has ".." only at its start, where no other link can change its meaning.
    void makeLink(const QString& parent, const QString& target, const QString& text) const
    {
        // The folder must exist first, because canonicalFilePath() is empty for a path that
        // doesn't.
        QDir().mkpath(parent);
        const auto link = QDir::cleanPath(text);
        const auto realParent = QFileInfo(parent).canonicalFilePath();
        const auto realFolder = QFileInfo(m_folder).canonicalFilePath();
        // In /out/a the text "../y" leads to /out/y and is kept, while "../../y" leads to /y and
        // is dropped. Links that are dropped aren't reported.
        if (link.isEmpty() || QDir::isAbsolutePath(link) || realParent.isEmpty()
            || !isInside(QDir::cleanPath(realParent + u'/' + link), realFolder))
            return;
        // An existing file isn't replaced by a link. This fails then, and like other failures here
        // it is ignored.
        std::error_code ignored;
        std::filesystem::create_symlink(link.toStdU16String(), target.toStdU16String(), ignored);
    }

    void writeFile(archive* archive, const QString& target)
    {
        // Writes to a temporary file that takes the target's name only when it is committed. Each
        // early return, and each exception, leaves the file that was there before untouched.
        QSaveFile file(placeOf(target));
        if (!file.open(QIODevice::WriteOnly)) {
            fail(target + u": "_qs + file.errorString());
            return;
        }
        std::array<char, 64 * 1024> buffer;
        la_ssize_t size = 0;
        while ((size = archive_read_data(archive, buffer.data(), buffer.size())) > 0) {
            // Asked for each block of up to 64 KB, so a large file can be cancelled midway. Files
            // that are already finished stay.
            m_cancel.throwIfCancelled();
            m_allowance.take(size);
            if (!isDone([&] { writeAll(file, {buffer.data(), size}); }))
                return;
        }
        // Zero is the end of the data, a negative size an error. The part that was read is then
        // not committed.
        if (size < 0)
            fail(target + u": "_qs + QString::fromUtf8(archive_error_string(archive)));
        else
            isDone([&] { commitFile(file); });
    }

    // A file that is linked elsewhere is replaced there.
    static QString placeOf(const QString& target)
    {
        const QFileInfo info(target);
        if (!info.isSymLink())
            return target;
        // A link that leads nowhere is removed, so that the file is written in its place and not
        // at the path it names.
        if (info.exists())
            return info.canonicalFilePath();
        QFile::remove(target);
        return target;
    }

    // Notes an Error and returns false, so that the run goes on with the next file. A full disk is
    // caught before it and ends the run. Cancelling and a spent allowance are thrown outside of
    // these steps.
    bool isDone(const std::function<void()>& step)
    {
        try {
            step();
            return true;
        } catch (const DiskFullError&) {
            // The files after it wouldn't fit either.
            throw;
        } catch (const Error& error) {
            fail(error.message());
            return false;
        }
    }

    // Only the first message is kept, for run() to throw after the last entry.
    void fail(const QString& message)
    {
        if (m_firstError.isEmpty())
            m_firstError = message;
    }

    QString m_path;
    Format m_format;
    QString m_folder;
    Names m_names;
    Allowance m_allowance;
    CancelToken m_cancel;
    QString m_firstError;
    bool m_isEncrypted = false;
};

struct ZipTarget {
    QFileDevice& file;
    // The archive would blame the file that was being added.
    std::exception_ptr failure;
};

// Called from libarchive's C code, which no exception may cross. The error is stored in the
// target, -1 tells the library to stop, and writeZip() throws the stored one later.
la_ssize_t writeToFile(archive* archive, void* target, const void* bytes, size_t size)
{
    auto& [file, failure] = *static_cast<ZipTarget*>(target);
    try {
        writeAll(file, {static_cast<const char*>(bytes), qsizetype(size)});
        return la_ssize_t(size);
    } catch (...) {
        // libarchive tries again when it closes the archive.
        if (!failure)
            failure = std::current_exception();
        archive_set_error(archive, EIO, "the archive can't be written");
        return -1;
    }
}

// A file that may be gone is passed over only if it really no longer exists. One that is there but
// can't be opened throws in either case.
void addFile(archive* archive, const ZipFile& file, const std::function<void(qint64)>& onRead)
{
    QFile source(file.path);
    if (!source.open(QIODevice::ReadOnly) && file.mayBeGone && !QFileInfo::exists(file.path))
        return;
    if (!source.isOpen())
        throw Error(file.path + u": "_qs + source.errorString());
    const std::unique_ptr<archive_entry, void (*)(archive_entry*)> entry(archive_entry_new2(archive), archive_entry_free);
    archive_entry_set_pathname_utf8(entry.get(), file.name.toUtf8().constData());
    archive_entry_set_filetype(entry.get(), AE_IFREG);
    archive_entry_set_perm(entry.get(), 0644);
    // The header comes before the data, so the size is fixed here, and the loop below writes
    // exactly that many bytes.
    archive_entry_set_size(entry.get(), source.size());
    archive_entry_set_mtime(entry.get(), QFileInfo(source).lastModified().toSecsSinceEpoch(), 0);
    if (archive_write_header(archive, entry.get()) < ARCHIVE_WARN)
        throw archiveError(archive, file.path);

    // A file that grows meanwhile is stored as it was at its start.
    std::array<char, 64 * 1024> buffer;
    for (auto left = source.size(); left > 0;) {
        const auto size = source.read(buffer.data(), std::min<qint64>(left, buffer.size()));
        // Zero before the end means that the file has shrunk. The promised size can't be kept
        // then, so the whole archive is given up.
        if (size <= 0)
            throw Error(file.path + u": "_qs + source.errorString());
        if (archive_write_data(archive, buffer.data(), size_t(size)) != size)
            throw archiveError(archive, file.path);
        left -= size;
        onRead(size);
    }
}

void pack(ZipTarget& target, const QList<ZipFile>& files, const std::function<void(double)>& progress)
{
    const QString path = target.file.fileName();
    const Archive archive(archive_write_new(), archive_write_free);
    archive_write_set_format_zip(archive.get());
    archive_write_set_options(archive.get(), "hdrcharset=UTF-8");
    // Otherwise the last block would be filled up with zeros.
    archive_write_set_bytes_in_last_block(archive.get(), 1);
    if (archive_write_open(archive.get(), &target, nullptr, writeToFile, nullptr) != ARCHIVE_OK)
        throw archiveError(archive.get(), path);
    // Progress is counted in bytes read: 300 of 1200 give 0.25. A file that grew since the sum was
    // taken could push it past 1, hence the cap.
    qint64 all = 0, done = 0;
    for (const ZipFile& each : files)
        all += QFileInfo(each.path).size();
    for (const ZipFile& each : files) {
        addFile(archive.get(), each, [&](qint64 size) {
            done += size;
            if (progress)
                progress(std::min(1.0, double(done) / double(all)));
        });
    }
    // Also reached when there was nothing to read, so the caller still sees the end.
    if (progress)
        progress(1);
    // Closing writes the list of entries, without which the zip is unusable. Freeing the archive
    // would close it too, but would hide a failure.
    if (archive_write_close(archive.get()) != ARCHIVE_OK)
        throw archiveError(archive.get(), path);
}

}

qint64 unpackingLimit(const QString& path) { return std::max(QFileInfo(path).size() * kMaxGrowth, kAlwaysAllowed); }

// The ending of the name, in either case of letters, decides the format; the content isn't looked
// at for this. The locale has to last for the whole run, as names are converted with each entry.
qint64 extractArchive(const QString& inputPath, const QString& outputFolder, qint64 limit, const CancelToken& cancel)
{
    const Utf8Locale locale;
    const auto endsWith = [path = inputPath.toLower()](const QStringList& endings) {
        return std::any_of(endings.begin(), endings.end(), [&](const QString& ending) { return path.endsWith(ending); });
    };
    if (endsWith({"zip"}))
        return Extraction(inputPath, Format::Zip, outputFolder, limit, cancel).run();
    if (endsWith({"tar", "tar.gz", "tgz", "tar.bz2", "tbz", "tar.xz", "txz"}))
        return Extraction(inputPath, Format::Tar, outputFolder, limit, cancel).run();
    throw Error(u"Must end tar.gz, tgz, tar.bz2, tbz, tar.xz, txz, tar or zip."_qs);
}

// Leaves out folders and entries without a name. The rest come in the archive's order.
QStringList archiveFileNames(const QString& path)
{
    const Utf8Locale locale;
    const auto archive = openArchive(path, Format::Zip);
    Names allNames(path, Format::Zip);
    QStringList names;
    archive_entry* entry = nullptr;
    while (nextEntry(archive.get(), &entry, path)) {
        const auto* bytes = archive_entry_pathname(entry);
        const auto name = bytes ? allNames.decode(bytes) : QString();
        if (!name.isEmpty() && !isFolder(entry, name))
            names += QDir::toNativeSeparators(name);
    }
    return names;
}

// The decoded name is what isWanted() gets. Only wanted files are unpacked and charged to the
// limit. Unlike in Extraction, the first damaged file throws and nothing is returned.
QHash<QString, QByteArray> readZip(const QString& path, const std::function<bool(const QString&)>& isWanted, qint64 limit)
{
    const Utf8Locale locale;
    const auto archive = openArchive(path, Format::Zip);
    Allowance allowance(path, limit);
    Names allNames(path, Format::Zip);
    QHash<QString, QByteArray> files;
    archive_entry* entry = nullptr;
    while (nextEntry(archive.get(), &entry, path)) {
        const auto* bytes = archive_entry_pathname(entry);
        const auto name = bytes ? allNames.decode(bytes) : QString();
        if (archive_entry_filetype(entry) != AE_IFREG || !isWanted(name))
            continue;
        auto& content = files[name];
        std::array<char, 64 * 1024> buffer;
        la_ssize_t size = 0;
        while ((size = archive_read_data(archive.get(), buffer.data(), buffer.size())) > 0) {
            allowance.take(size);
            content.append(buffer.data(), size);
        }
        if (size < 0)
            throw archiveError(archive.get(), path);
    }
    return files;
}

// The target must be open already, and committing it is left to the caller. If the target failed,
// its own error is thrown instead of libarchive's.
void writeZip(QFileDevice& target, const QList<ZipFile>& files, const std::function<void(double)>& progress)
{
    const Utf8Locale locale;
    ZipTarget zip {target, nullptr};
    try {
        pack(zip, files, progress);
    } catch (...) {
        if (zip.failure)
            std::rethrow_exception(zip.failure);
        throw;
    }
}

// Commits only after the archive is complete, so a failure leaves an older file at this path as it
// was.
void writeZip(const QString& path, const QList<ZipFile>& files, const std::function<void(double)>& progress)
{
    QSaveFile target(path);
    if (!target.open(QIODevice::WriteOnly))
        throw Error(path + u": "_qs + target.errorString());
    writeZip(target, files, progress);
    commitFile(target);
}

// The parameters are values, and the job copies them, because the work goes on in another thread
// after the caller has moved on.
Task<> myExtractFileToDisk(QString inputPath, QString outputFolder, qint64 limit, CancelToken cancel)
{
    co_await runOnPool([=] { extractArchive(inputPath, outputFolder, limit, cancel); });
}

Task<QStringList> listArchiveFiles(QString path)
{
    co_return co_await runOnPool([=] { return archiveFileNames(path); });
}

}
