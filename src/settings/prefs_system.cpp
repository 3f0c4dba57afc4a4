/*
 * Holds the rules for stored values that a plain preference doesn't check: which algorithms count,
 * how a font is named, and how the signed-in user is kept as JSON text in the account box. What is
 * read back in an unusable form becomes none, so callers have one case to handle.
 */
#include "settings/prefs_system.h"

#include "settings/date_time_ext.h"
#include "settings/trans.h"

#include <QFileInfo>

namespace reader {

const QList<PksAlgorithm>& PksAlgorithmExt::supports()
{
    static const QList<PksAlgorithm> algorithms {
        PksAlgorithm::chroma, PksAlgorithm::fidelity, PksAlgorithm::vibrant, PksAlgorithm::fruitSalad, PksAlgorithm::vivid};
    return algorithms;
}

std::optional<PksAlgorithm> Stored<PksAlgorithm>::read(const Json& json)
{
    const auto algorithm = enumFromStored<PksAlgorithm>(json);
    // A known algorithm that isn't offered also reads as none.
    return algorithm && PksAlgorithmExt::supports().contains(*algorithm) ? algorithm : std::nullopt;
}

const QStringList& ReadFont::keys()
{
    static const QStringList names {"system", "fangSong", "hei", "kai", "puHui"};
    return names;
}

bool ReadFont::isPreset(const QString& name) { return name.isEmpty() || keys().contains(name); }

QString ReadFont::getName(const QString& name)
{
    if (name.isEmpty())
        return Trans::tr(QStringLiteral("pref_read_font_system"));
    // "inherit" is no preset, yet has a text of its own.
    if (isPreset(name) || name == QLatin1String("inherit"))
        return Trans::tr("pref_read_font_" + name);
    // Only the last suffix goes: "My.Font.ttf" shows as "My.Font".
    return QFileInfo(name).completeBaseName();
}

Deferred<> PrefsSystem::LocalePref::set(const Locale& locale) const
{
    // Stored first, because the next line reads the preference back.
    const auto written = Pref::set(locale);
    DateTimeExt::setLocale((*this)().language);
    return written;
}

namespace {
const QString kUser = QStringLiteral("casdoorUser");
}

std::optional<Json> PrefsSystem::readCasdoorUser()
{
    const auto text = Prefs::accountBox().read<QString>(kUser);
    auto user = text ? parseJson(*text) : std::nullopt;
    // Valid JSON that is no object, such as a list, counts as no user.
    return user && user->is_object() ? user : std::nullopt;
}

void PrefsSystem::writeCasdoorUser(const std::optional<Json>& user)
{
    Prefs::accountBox().write(kUser, user ? Json(toText(*user)) : Json());
}

Deferred<> PrefsSystem::clearLoginInfo() { return Prefs::accountBox().clear(); }

}
