/*
 * Keeps named maps of preferences in memory and mirrors each in a .gs file and a .bak copy. A
 * change updates m_entries and m_lines together, tells the listeners and ends in flush(), which
 * gathers the changes of one turn into one request. writeFiles() serves the requests one after
 * another on a thread for writing. whileHeld() keeps the files unwritten while other work has
 * them, and readAnew() then merges them with what changed meanwhile. writeUnsaved() saves what is
 * left when the application ends.
 */
#include "settings/box.h"

#include "base/save_file.h"
#include "base/screen.h"
#include "settings/folder.h"
#include "settings/unread_settings.h"

#include <QDebug>
#include <QFileInfo>

#include <map>

namespace reader {

namespace {

// Keeps what can't be read, for the user to mend it.
void setAside(const QString& path)
{
    // QFile::rename() doesn't replace an existing file, so an earlier .broken has to go first.
    QFile::remove(path + ".broken");
    QFile::rename(path, path + ".broken");
    qWarning().noquote() << "-->" << path << "can't be read and was renamed to" << path + ".broken";
}

// The object in pieces, or none when it is broken. The parser looks each key up among all before it, which takes
// seconds for some ten thousand keys at once.
std::optional<std::vector<Json>> parseObject(const QByteArray& text)
{
    // Cuts the text at every 256th comma of the outermost object and parses each stretch as an
    // object of its own. Commas in quotes or nested values don't count. With 2 in place of 256,
    // {"a":1,"b":2,"c":3} would become {"a":1,"b":2} and {"c":3}.
    constexpr int kKeysOfPiece = 256;
    std::vector<Json> pieces;
    const auto add = [&](const QByteArray& piece) {
        auto object = parseJson(piece);
        if (!object || !object->is_object())
            return false;
        pieces.push_back(std::move(*object));
        return true;
    };
    qsizetype begin = 0;
    int depth = 0;
    int commas = 0;
    bool isQuoted = false;
    for (qsizetype i = 0; i < text.size(); ++i) {
        const char sign = text[i];
        // Skips the sign behind a backslash, so that an escaped quote doesn't end the text.
        if (isQuoted && sign == '\\') {
            ++i;
        } else if (sign == '"') {
            isQuoted = !isQuoted;
        } else if (isQuoted) {
            continue;
        } else if (sign == '{' || sign == '[') {
            ++depth;
        } else if (sign == '}' || sign == ']') {
            --depth;
        } else if (sign == ',' && depth == 1 && ++commas % kKeysOfPiece == 0) {
            // The first stretch brings its own opening brace; later ones begin behind a comma and
            // are given one.
            if (!add((begin ? "{" : "") + text.mid(begin, i - begin) + '}'))
                return std::nullopt;
            begin = i + 1;
        }
    }
    // The rest ends with the file's own closing brace, so a file that was cut short fails here.
    return add((begin ? "{" : "") + text.mid(begin)) ? std::optional(std::move(pieces)) : std::nullopt;
}

// Absent stands for an empty file, too. Broken was read but not parsed, and has been set aside;
// closed couldn't be read, so its content is unknown and it must not be replaced.
enum class State { whole, absent, broken, closed };

struct Found {
    State state = State::absent;
    std::vector<Json> values;
};

Found readValues(const QString& path)
{
    QFile file(path);
    if (!file.exists())
        return {};
    file.setPermissions(ownerOnly);
    // The file may be in order, and belong to somebody else or lie on a disk that fails.
    if (!file.open(QFile::ReadOnly))
        return {State::closed, {}};
    const QByteArray text = file.readAll().trimmed();
    // Half a text would look broken and be renamed, though the file itself may be in order.
    if (file.error() != QFile::NoError)
        return {State::closed, {}};
    if (text.isEmpty())
        return {};
    if (auto values = parseObject(text))
        return {State::whole, std::move(*values)};
    setAside(path);
    return {State::broken, {}};
}

void writeBoth(const QString& path, QByteArrayList lines)
{
    // The list is a copy, so dropping the blanks of removed keys doesn't shift the line numbers
    // that the box's entries hold.
    lines.removeAll(QByteArray());
    const QByteArray text = '{' + lines.join(',') + '}';
    // One after the other: when the first write throws, the backup still holds the state before.
    saveFile(path + ".gs", text, ownerOnly);
    saveFile(path + ".bak", text, ownerOnly);
}

struct Boxes {
    std::map<QString, std::unique_ptr<Box>> byName;
    // The paths of boxes whose files can't be read, and stay as they are.
    QSet<QString> closed;
    // Has one thread, so that writes never overlap.
    QThreadPool writer;
};

Boxes& boxes()
{
    static Boxes boxes;
    boxes.writer.setMaxThreadCount(1);
    return boxes;
}

}

QList<UnreadSettings>& unreadSettings()
{
    static QList<UnreadSettings> unread;
    return unread;
}

Box& Box::open(const QString& name, const QString& folder)
{
    auto& opened = boxes().byName;
    // Later calls go by the name alone; their folder isn't looked at.
    if (const auto found = opened.find(name); found != opened.end())
        return *found->second;
    if (opened.empty())
        qAddPostRoutine(writeUnsaved);
    std::unique_ptr<Box> box(new Box(Folder(QString(), folder).filePath(name)));
    return *opened.emplace(name, std::move(box)).first->second;
}

Box::Box(const QString& path) : m_path(path)
{
    Found found = readValues(m_path + ".gs");
    const State state = found.state;
    if (state != State::whole)
        found = readValues(m_path + ".bak");
    // One closed file is enough to stop all writing for this box, as both are written together.
    // Values found in the other file are used all the same.
    const bool isClosed = state == State::closed || found.state == State::closed;
    if (isClosed) {
        boxes().closed.insert(m_path);
        unreadSettings().append({QStringLiteral("error_settingsClosed"), m_path + ".gs"});
    } else if (state == State::broken && found.state != State::whole) {
        // Reported only when the backup didn't help either; otherwise its values take over.
        unreadSettings().append({QStringLiteral("error_settingsBroken"), m_path + ".gs.broken"});
    }
    for (const Json& piece : found.values) {
        for (const auto& entry : piece.items())
            put(QString::fromStdString(entry.key()), entry.value());
    }
    // Makes both files agree again after one was broken or missing. A new box gets two files with
    // {}.
    if (state != State::whole && !isClosed)
        guarded("writing a new preference file", [&] { writeBoth(m_path, m_lines); });
}

const Json* Box::find(const QString& key) const
{
    const auto entry = m_entries.constFind(key);
    return entry == m_entries.cend() ? nullptr : &entry->value;
}

void Box::put(const QString& key, const Json& value)
{
    // While the files are held, the key is noted, so that readAnew() prefers this value to the
    // file's.
    if (m_held)
        m_held->insert(key);
    const QByteArray line = toUtf8(Json(key)) + ':' + toUtf8(value);
    if (const auto entry = m_entries.find(key); entry != m_entries.end()) {
        entry->value = value;
        m_lines[entry->line] = line;
    } else {
        // The number is taken before the line is added: with three lines the new entry gets 3,
        // which is its index.
        m_entries.insert(key, {value, m_lines.size()});
        m_lines << line;
    }
}

Deferred<> Box::write(const QString& key, Json value)
{
    if (value.is_null())
        return remove(key);
    put(key, value);
    m_listeners.call({key, std::move(value)}, {key});
    return flush();
}

Deferred<> Box::remove(const QString& key)
{
    if (m_held)
        m_held->insert(key);
    if (const auto entry = m_entries.constFind(key); entry != m_entries.cend()) {
        // Emptied and not taken out, since the other entries know their lines by number.
        // writeBoth() leaves it out, and a key that comes back gets a new line at the end.
        m_lines[entry->line].clear();
        m_entries.erase(entry);
    }
    m_listeners.call({key, Json()}, {key});
    return flush();
}

Deferred<> Box::clear()
{
    // Taken before the map is emptied: the listeners of single keys need them, and readAnew() must
    // not bring them back from the files.
    const QStringList keys = m_entries.keys();
    if (m_held)
        m_held->unite({keys.begin(), keys.end()});
    m_entries.clear();
    m_lines.clear();
    // What was cleared, such as tokens, shall not live on in what was set aside.
    QFile::remove(m_path + ".gs.broken");
    QFile::remove(m_path + ".bak.broken");
    m_listeners.call({QString(), Json()}, keys);
    return flush();
}

Deferred<> Box::flush()
{
    m_isUnsaved = true;
    // The first request makes the Deferred that later ones share. A running writeFiles() finds it
    // in its loop, and in a held box readAnew() starts the writing, so neither case posts
    // anything.
    if (!m_request) {
        m_written = m_request.emplace();
        if (!m_isWriting && !m_held)
            post([this] { start(writeFiles(), "writing " + m_path); });
    }
    return *m_request;
}

Task<> Box::writeFiles()
{
    // Between the post and this turn the box may have been held, or another writer begun.
    if (m_isWriting || m_held)
        co_return;
    m_isWriting = true;
    while (m_request) {
        // Taken out before the wait, so that a change during the write makes a new request and
        // with it another round.
        const auto request = *std::exchange(m_request, std::nullopt);
        try {
            if (boxes().closed.contains(m_path))
                throw Error(m_path + ": the file can't be read and stays as it is");
            // The lambda has its own view of the lines: a change meanwhile detaches m_lines, and
            // the other thread goes on with the state as it was.
            co_await runOnPool([path = m_path, lines = m_lines] { writeBoth(path, lines); }, &boxes().writer);
            m_isUnsaved = m_request.has_value();
            m_isTold = false;
            request.resolve();
        } catch (...) {
            qWarning().noquote() << "-->" << currentErrorText();
            // Once: each change comes here until there is room again.
            if (!std::exchange(m_isTold, true))
                Screen::shared().tellFailure(QStringLiteral("common_save"), std::current_exception());
            request.reject(std::current_exception());
        }
    }
    m_isWriting = false;
}

Task<> Box::whileHeld(std::function<Task<>()> work)
{
    // Looks again after each wait, as another change may have asked for a write by then.
    while (m_isWriting || m_request) {
        const auto written = m_written;
        try {
            co_await written;
        } catch (...) {
            // The disk is full, say: the work will find out.
        }
        // The writer ends in this turn, too.
        co_await roundRobin();
    }
    // Nothing is awaited between the last look at the loop's condition and this line, so no write
    // can slip in. From here on flush() only notes its request.
    m_held.emplace();
    std::exception_ptr failure;
    try {
        co_await work();
    } catch (...) {
        // Kept for later because a catch block can't contain co_await, and the files have to be
        // read anew after a failure, too.
        failure = std::current_exception();
    }
    co_await readAnew();
    if (failure)
        std::rethrow_exception(failure);
}

Task<> Box::readAnew()
{
    const Found found = co_await runOnPool([path = m_path] {
        Found found = readValues(path + ".gs");
        return found.state == State::whole ? found : readValues(path + ".bak");
    });
    // Ends the hold before put() is called below, which would otherwise note the keys from the
    // file as changed.
    const QSet<QString> own = *std::exchange(m_held, std::nullopt);
    // Without a whole file, what is known stays.
    if (found.state != State::whole) {
        // Asks for both files to be written again from memory.
        flush();
    } else {
        boxes().closed.remove(m_path);
        const auto before = std::exchange(m_entries, {});
        m_lines.clear();
        for (const Json& piece : found.values) {
            for (const auto& entry : piece.items()) {
                // With a=1 and b=2 in the file and b set to 3 meanwhile, this puts a=1 and the
                // next loop b=3. A key removed meanwhile is in own but not in before, so neither
                // loop puts it.
                if (const QString key = QString::fromStdString(entry.key()); !own.contains(key))
                    put(key, entry.value());
            }
        }
        for (const QString& key : own) {
            if (const auto entry = before.constFind(key); entry != before.cend())
                put(key, entry->value);
        }
        QStringList changed;
        for (auto entry = m_entries.cbegin(); entry != m_entries.cend(); ++entry) {
            // Compared with the state in memory, so keys changed during the hold, whose listeners
            // have heard of it, aren't told again.
            if (const auto old = before.constFind(entry.key()); old == before.cend() || old->value != entry->value)
                changed += entry.key();
        }
        for (const QString& key : before.keys()) {
            if (!m_entries.contains(key))
                changed += key;
        }
        // Told only when all entries are in place, so that a listener reading other keys finds the
        // new state. The value is looked up for each call, since an earlier listener may have
        // changed it.
        for (const QString& key : std::as_const(changed)) {
            const Json* value = find(key);
            m_listeners.call({key, value ? *value : Json()}, {key});
        }
    }
    // Writes what was changed meanwhile.
    if (m_request)
        start(writeFiles(), "writing " + m_path);
}

// The loop has ended and won't write any more.
void Box::writeUnsaved()
{
    // A write under way finishes first, so that its older state can't land on top of the one
    // written below.
    boxes().writer.waitForDone();
    for (const auto& [name, box] : boxes().byName) {
        // Held files are being replaced.
        if (box->m_isUnsaved && !box->m_held && !boxes().closed.contains(box->m_path))
            guarded("writing the last preferences", [&] { writeBoth(box->m_path, box->m_lines); });
    }
}

Subscription Box::onChange(Listener listener)
{
    return m_listeners.add([listener = std::move(listener)](const Change& change, const QStringList&) { listener(change); });
}

Subscription Box::onChange(const QString& key, Listener listener)
{
    // Goes by the keys and not by the change's own key, which is empty after clear(); so listeners
    // of single keys hear of that as well.
    return m_listeners.add([key, listener = std::move(listener)](const Change& change, const QStringList& keys) {
        if (keys.contains(key))
            listener(change);
    });
}

}
