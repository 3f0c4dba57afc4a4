/*
 * Turns stored font names into families that Qt can draw. A file has to be loaded through its
 * FontLoader first; until then, and after a failure, family() answers with the platform's family.
 * Each family that is handed out also gets substitutes for Chinese characters, from a list that
 * setLanguage() fills, so that has to run before the first family().
 */
#include "ui/theme/fonts.h"

#include "settings/own_path.h"
#include "settings/prefs_system.h"
#include "ui/theme/font_file.h"

#include <QFontDatabase>
#include <QGuiApplication>
#include <QTimer>

namespace reader {

namespace {

// What stands for the preset fonts: the first that is installed.
const QHash<QString, QStringList>& presets()
{
    static const QHash<QString, QStringList> presets = {
        {QStringLiteral("fangSong"),
            {QStringLiteral("FangSong"), QStringLiteral("STFangsong"), QStringLiteral("Noto Serif CJK SC")}},
        {QStringLiteral("hei"),
            {QStringLiteral("Noto Sans CJK SC"), QStringLiteral("SimHei"), QStringLiteral("WenQuanYi Zen Hei")}},
        {QStringLiteral("kai"),
            {QStringLiteral("KaiTi"), QStringLiteral("LXGW WenKai"), QStringLiteral("AR PL UKai CN"),
                QStringLiteral("AR PL KaitiM GB"), QStringLiteral("Noto Serif CJK SC")}},
        {QStringLiteral("puHui"),
            {QStringLiteral("Alibaba PuHuiTi"), QStringLiteral("WenQuanYi Micro Hei"), QStringLiteral("Noto Sans CJK SC")}},
    };
    return presets;
}

const QString& platformFamily()
{
    // Asked once, so that findFamily() and setLanguage() mean the same family even if the
    // application's font changes later.
    static const QString family = QGuiApplication::font().family();
    return family;
}

QStringList& chineseFamilies()
{
    static QStringList families;
    return families;
}

// One line for each font that is missing, however many texts ask for it.
void report(const QString& name)
{
    static QSet<QString> reported;
    if (!reported.contains(name)) {
        reported.insert(name);
        qInfo().noquote() << "--> font" << name << "isn't there: the system's takes its place";
    }
}

QString findFamily(const QString& name)
{
    if (!ReadFont::isPreset(name)) {
        const QString family = fontLoaderFor(name).family();
        return family.isEmpty() ? platformFamily() : family;
    }
    // A preset name without a list here gets the platform's family, and no report.
    const auto preset = presets().constFind(name);
    if (preset == presets().cend())
        return platformFamily();
    for (const QString& family : *preset) {
        if (QFontDatabase::hasFamily(family))
            return family;
    }
    report(name);
    return platformFamily();
}

}

FontLoader& fontLoaderFor(const QString& name)
{
    static QHash<QString, std::shared_ptr<FontLoader>> loaders;
    // The map holds pointers, so a loader keeps its address when the map grows, and references
    // given out earlier stay valid.
    std::shared_ptr<FontLoader>& loader = loaders[name];
    if (!loader)
        loader = std::make_shared<FontLoader>(name);
    return *loader;
}

Deferred<> FontLoader::load()
{
    const QDateTime time = QFileInfo(ownPath(Folder::font(), m_name)).lastModified();
    // Callers during a read share it. After its end a new one starts if there is no family yet or
    // the file's time differs. The time is taken before reading, so a file replaced meanwhile is
    // noticed by the next call.
    if (!m_load || (m_load->isDone() && (m_family.isEmpty() || m_time != time))) {
        m_time = time;
        m_load = share<void>(read(this));
    }
    return *m_load;
}

Task<> FontLoader::read(FontLoader* self)
{
    const QString path = ownPath(Folder::font(), self->m_name);
    // Every read takes a new number: a replaced file becomes "reader font 2" after "reader font
    // 1", and can't be confused with the faces that Qt already has under the old name.
    static int count = 0;
    const QByteArray bytes
        = co_await runOnPool([path, name = self->m_name, family = QStringLiteral("reader font %1").arg(++count)] {
              QFile file(path);
              if (!file.open(QFile::ReadOnly))
                  throw Error(name + QStringLiteral(": ") + file.errorString());
              return withFamily(file.readAll(), family);
          });
    // withFamily() lets through what is no font. Qt then refuses it, and the list is empty.
    const QStringList families = QFontDatabase::applicationFontFamilies(QFontDatabase::addApplicationFontFromData(bytes));
    if (families.isEmpty())
        throw Error(path + QStringLiteral(" is no font"));
    self->m_family = families.first();
}

QString Fonts::family(const QString& name)
{
    const QString family = findFamily(name);
    // A family that has substitutes keeps them, so repeated calls change nothing.
    if (QFont::substitutes(family).isEmpty())
        QFont::insertSubstitutions(family, chineseFamilies());
    return family;
}

void Fonts::setLanguage(const QString& language, const QString& country)
{
    // "zh" with "TW" is traditional; "zh" with "CN", and every other language, gets the simplified
    // list.
    const bool traditional = language == QLatin1String("zh")
        && (country == QLatin1String("HK") || country == QLatin1String("TW") || country == QLatin1String("MO"));
    chineseFamilies() = traditional ? QStringList {QStringLiteral("Noto Sans CJK HK"), QStringLiteral("Noto Sans CJK TC")}
                                    : QStringList {QStringLiteral("Noto Sans CJK SC"), QStringLiteral("WenQuanYi Micro Hei")};
    // Inserting only appends, so the families of an earlier language would stay in front.
    QFont::removeSubstitutions(platformFamily());
    QFont::insertSubstitutions(platformFamily(), chineseFamilies());
    // Looking through all fonts would hold up the first view.
    QTimer::singleShot(std::chrono::seconds(2), qApp, [] {
        if (QFontDatabase::families(QFontDatabase::SimplifiedChinese).isEmpty())
            qInfo().noquote() << "--> no font with Chinese characters is installed, for example fonts-noto-cjk";
    });
}

}
