/*
 * Computes colour schemes with a script and keeps the latest in memory and on disk. The
 * constructor loads the file; colors looks a scheme up or computes it on the spot, while prepare
 * computes it on the pool, so that a later call of colors finds it. Both hand new schemes to keep,
 * which drops the oldest and saves. m_schemes holds the colours and m_order the same keys, the
 * last used at the end; the two have to change together.
 */
#include "ui/theme/color_scheme_cache.h"

#include "base/json.h"
#include "base/save_file.h"
#include "base/task.h"
#include "script/js_engine.h"
#include "settings/folder.h"
#include "ui/theme/color_roles.h"

#include <QDir>
#include <QThreadPool>

namespace reader {

namespace {

constexpr qsizetype kept = 16;
// A new one, whenever the same seed gives other colours, drops what was kept before.
const QString version = QStringLiteral("2 ");

QString keyOf(QRgb seed, const QString& algorithm, bool dark)
{
    // For example "2 chroma dark ff336699". The version stands in front, where the constructor
    // checks it.
    return version + algorithm + (dark ? " dark " : " light ") + QString::number(seed, 16);
}

const QStringList& roles()
{
    static const QStringList roles = {
#define X(role) QStringLiteral(#role),
        READER_COLOR_ROLES(X)
#undef X
    };
    return roles;
}

QList<QRgb> fromJson(const Json& json)
{
    QList<QRgb> colors;
    for (const Json& color : json) {
        // Anything but a number is left out, so a damaged entry from the disk comes out too short
        // and fails the constructor's check of the size.
        if (color.is_number())
            colors.append(color.get<quint32>());
    }
    return colors;
}

QList<QRgb> compute(QRgb seed, const QString& algorithm, bool dark)
{
    QFile script(QStringLiteral(":/assets/color_schemes.js"));
    if (!script.open(QFile::ReadOnly))
        throw std::runtime_error("the script of the colour schemes is missing");
    // Each run has its own engine and touches no member of the cache, so it can work on a thread
    // of the pool.
    JsEngine engine;
    engine.evaluate(QString::fromUtf8(script.readAll()), false);
    const Json colors = engine.eval(QStringLiteral("colorScheme(seed, algorithm, dark, roles)"),
        {{QStringLiteral("seed"), Json(seed)}, {QStringLiteral("algorithm"), Json(algorithm)},
            {QStringLiteral("dark"), Json(dark)}, {QStringLiteral("roles"), Json(roles())}});
    // Any other result counts as a failure and goes up to the caller as an exception, so nothing
    // is kept for the key.
    if (!colors.is_array())
        throw Error(engine.lastError());
    return fromJson(colors);
}

}

ColorSchemeCache& ColorSchemeCache::shared()
{
    static ColorSchemeCache cache;
    return cache;
}

ColorSchemeCache::ColorSchemeCache() : m_file(FsEntities::cachePath() + QStringLiteral("/color_schemes.json"))
{
    QFile file(m_file);
    if (!file.open(QFile::ReadOnly))
        return;
    // Parsing doesn't throw here: a broken file gives a value that is no object, and the cache
    // starts empty.
    const Json stored = Json::parse(file.readAll().toStdString(), nullptr, false);
    if (!stored.is_object())
        return;
    for (const auto& [name, colors] : stored.items()) {
        const QString key = QString::fromStdString(name);
        const QList<QRgb> scheme = colors.is_array() ? fromJson(colors) : QList<QRgb>();
        // Entries of another version or with another number of roles are passed over, and the next
        // save leaves them out of the file.
        if (!key.startsWith(version) || scheme.size() != roles().size())
            continue;
        m_order.append(key);
        m_schemes.insert(key, scheme);
    }
}

void ColorSchemeCache::save() const
{
    Json stored = Json::object();
    for (const QString& key : m_order)
        stored[key.toStdString()] = m_schemes.value(key);
    // The disk takes its time. One after another: the newest stays.
    static QThreadPool writer;
    writer.setMaxThreadCount(1);
    // The text is made before the job starts and goes along by value, so the writing thread
    // doesn't read members that may change meanwhile.
    writer.start([file = m_file, text = stored.dump()] {
        guarded("keeping colour schemes", [&] {
            Folder({}, FsEntities::cachePath()).directory();
            saveFile(file, text);
        });
    });
}

void ColorSchemeCache::keep(const QString& key, const QList<QRgb>& colors)
{
    const bool known = m_schemes.contains(key);
    m_schemes.insert(key, colors);
    // Taken out and put at the end, a key that is used again becomes the newest and still stands
    // there only once.
    m_order.removeOne(key);
    m_order.append(key);
    // With a seventeenth key, the first one goes, which has been unused for longest.
    while (m_order.size() > kept)
        m_schemes.remove(m_order.takeFirst());
    // Using a known scheme only changes the order; the disk learns of that with the next new
    // scheme.
    if (!known)
        save();
}

QList<QRgb> ColorSchemeCache::colors(QRgb seed, const QString& algorithm, bool dark)
{
    const QString key = keyOf(seed, algorithm, dark);
    const auto known = m_schemes.constFind(key);
    // Copied before keep() changes the hash, after which `known` must not be used.
    const QList<QRgb> colors = known != m_schemes.cend() ? *known : compute(seed, algorithm, dark);
    keep(key, colors);
    return colors;
}

// The algorithm comes by value, because the caller's string may be gone when the coroutine goes
// on.
Task<> ColorSchemeCache::prepare(QRgb seed, QString algorithm, bool dark)
{
    const QString key = keyOf(seed, algorithm, dark);
    // Two calls for the same new key may both compute; the second result then replaces the first.
    if (!m_schemes.contains(key))
        keep(key, co_await runOnPool([=] { return compute(seed, algorithm, dark); }));
}

}
