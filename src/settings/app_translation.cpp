/*
 * Reads the texts from the resource files into one table a language, once, and picks the tables in
 * which to look for a locale's texts.
 */
#include "settings/app_translation.h"

#include <QDebug>
#include <QDirIterator>

namespace reader {

namespace {

constexpr QStringView kFallback = u"zh_CN";

std::vector<AppTranslation::Translation> load()
{
    // add() fills only the tables named here; a language that the files have beyond these is
    // passed over. tablesFor() depends on the order, too.
    std::vector<AppTranslation::Translation> translations {{"en_US", {}}, {"zh_CN", {}}, {"zh_HK", {}}};
    for (QDirIterator files(":/texts"); files.hasNext();) {
        QFile file(files.next());
        const auto section = file.open(QIODevice::ReadOnly) ? parseJson(file.readAll()) : std::nullopt;
        if (section)
            AppTranslation::add(translations, *section);
        else
            qWarning().noquote() << "--> no texts in" << file.fileName();
    }
    return translations;
}

}

void AppTranslation::add(std::vector<Translation>& translations, const Json& texts)
{
    for (const auto& [name, byLanguage] : texts.items()) {
        const QString key = QString::fromStdString(name);
        for (auto& [language, table] : translations) {
            // A language without the text gets no entry, so that a search can go on in the next
            // table.
            if (auto text = textOf(at(byLanguage, language.toLatin1())))
                table.insert(key, *std::move(text));
        }
    }
}

const std::vector<AppTranslation::Translation>& AppTranslation::translations()
{
    // Loaded at the first call and constant from then on, so the pointers that tablesFor() takes
    // into it stay valid.
    static const std::vector<Translation> translations = load();
    return translations;
}

std::vector<const AppTranslation::Table*> AppTranslation::tablesFor(
    const Locale& locale, const std::vector<Translation>& translations)
{
    const Locale current = locale.canonical();
    const QString name = current.country ? current.language + '_' + *current.country : current.language;
    // The name "en_US" gives the table en_US twice, as exact and as sameLanguage, and then zh_CN.
    // "zh_SG" has no exact table and gives zh_HK, the last one in zh, and then zh_CN. "fr_FR"
    // gives zh_CN alone.
    const Table *exact = nullptr, *sameLanguage = nullptr, *fallback = nullptr;
    for (const auto& [tableName, table] : translations) {
        if (tableName == name)
            exact = &table;
        // Of several tables in one language the last stands for it.
        if (tableName.section('_', 0, 0) == current.language)
            sameLanguage = &table;
        if (tableName == kFallback)
            fallback = &table;
    }
    std::vector<const Table*> tables {exact, sameLanguage, fallback};
    std::erase(tables, nullptr);
    return tables;
}

}
