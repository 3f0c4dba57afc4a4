/*
 * Checks a database file before use and moves a damaged one out of the way under a name with a
 * mark and the time, so that a new one can take its place. The copies are found again by that name
 * alone. SQLite's side files belong to the main file by their names, so they are moved, removed
 * and left out of the search accordingly.
 */
#include "store/quarantine.h"

#include "store/sql_faults.h"

#include <QDir>

#include <chrono>
#include <filesystem>

namespace reader::store {

namespace {

namespace fs = std::filesystem;

const QString kMark = QStringLiteral(".corrupt.");
constexpr const char* kSidecars[] = {"-journal", "-wal", "-shm"};

fs::path withSuffix(fs::path path, const char* suffix) { return path += suffix; }

// Local time to the microsecond, in characters that every file system takes.
QString timeMark()
{
    const auto now = std::chrono::time_point_cast<std::chrono::microseconds>(std::chrono::system_clock::now());
    const auto microseconds = now.time_since_epoch().count();
    // Six digits with leading zeros: 5'000'042 microseconds end in `05-000042`. The fixed width
    // makes the order by name that of time, which lastSetAside() needs.
    return QDateTime::fromMSecsSinceEpoch(microseconds / 1000).toString(QStringLiteral("yyyy-MM-dd'T'HH-mm-ss-"))
        + QStringLiteral("%1").arg(microseconds % 1'000'000, 6, 10, QLatin1Char('0'));
}

// A failure to move the main file throws before a side file is touched. The side files get the new
// name before their suffix, so SQLite still finds them beside the copy; one that is missing is no
// failure.
void moveAside(const fs::path& file, const QString& newPath)
{
    const fs::path target = newPath.toStdU16String();
    fs::rename(file, target);
    for (const char* suffix : kSidecars) {
        std::error_code ignored;
        fs::rename(withSuffix(file, suffix), withSuffix(target, suffix), ignored);
    }
}

}

bool isSetAside(const QString& path) { return path.contains(u".sqlite"_qs + kMark); }

QString lastSetAside(const QString& path)
{
    const QFileInfo file(path);
    QStringList names = file.dir().entryList({file.fileName() + kMark + u'*'}, QDir::Files | QDir::Hidden, QDir::Name);
    names.removeIf([](const QString& name) {
        return std::ranges::any_of(kSidecars, [&](const char* suffix) { return name.endsWith(QLatin1String(suffix)); });
    });
    return names.isEmpty() ? QString() : file.dir().filePath(names.last());
}

bool hasSetAside(Connection& connection)
{
    const auto path = connection.value<QString>("SELECT file FROM pragma_database_list WHERE name = 'main'");
    return path && !lastSetAside(*path).isEmpty();
}

bool isDatabaseCorrupt(const QString& path)
{
    try {
        Connection connection(path, Connection::Mode::existing);
        const auto answers = connection.column<QString>("PRAGMA quick_check;");
        // A sound file answers with a single "ok", a damaged one with its problems. No answer at
        // all counts as damage.
        return answers.isEmpty() || !std::ranges::all_of(answers, [](const QString& answer) { return answer == "ok"; });
    } catch (const SqlError& error) {
        // Other errors, such as a locked file, don't make it a damaged one.
        return isCorrupt(error);
    }
}

// Gives the new path only when the file was moved. Failures are logged and end like a sound file,
// with no value.
std::optional<QString> quarantineIfCorrupt(const QString& path)
{
    const fs::path file = path.toStdU16String();
    std::error_code error;
    const bool exists = fs::exists(file, error);
    // An unanswered question mustn't pass for a missing file, or the side files of a living
    // database would be removed below.
    if (error) {
        qWarning().noquote() << "--> database file existence check failed: " + QString::fromStdString(error.message());
        return std::nullopt;
    }
    if (!exists) {
        // A new database under this name could otherwise take up the journal of the old one.
        for (const char* suffix : kSidecars)
            fs::remove(withSuffix(file, suffix), error);
        return std::nullopt;
    }

    try {
        // SQLite takes an empty file for a sound one.
        if (fs::file_size(file) > 0 && !isDatabaseCorrupt(path))
            return std::nullopt;
    } catch (const std::exception& failure) {
        qWarning().noquote() << "--> database integrity check failed: " + QString::fromUtf8(failure.what());
        return std::nullopt;
    }
    try {
        const auto newPath = path + kMark + timeMark();
        // The connection of the check is closed by now, so nothing here still holds the file.
        moveAside(file, newPath);
        qWarning().noquote() << "--> corrupted database quarantined: " + newPath;
        return newPath;
    } catch (const std::exception& failure) {
        qWarning().noquote() << "--> failed to quarantine corrupted database: " + QString::fromUtf8(failure.what());
        return std::nullopt;
    }
}

}
