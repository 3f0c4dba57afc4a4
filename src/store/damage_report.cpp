/*
 * Turns the outcome of a salvage into one warning: tables become names that people know, their
 * missing rows are summed by name, and the numbers of rows saved and names missing choose the
 * text. The warning is started and not awaited.
 */
#include "store/damage_report.h"

#include "settings/trans.h"
#include "settings/warning.h"

namespace reader::store {

namespace {

// What the tables hold that people know by name.
QString nameOf(const QByteArray& table)
{
    static const QHash<QByteArray, const char*> names {
        {"books", "home_shelf"},
        {"book_groups", "book_group"},
        {"book_sources", "home_source"},
        {"bookmarks", "read_bookmarks"},
        {"chapters", "book_toc"},
        {"chapter_contents", "backup_chosen_content"},
        {"favorites", "mine_main_favorite"},
        {"histories", "mine_main_history"},
        {"readRecord", "duration_title"},
        {"replace_rules", "import_type_rule"},
        {"role_rules", "import_type_role"},
        {"rssSources", "import_type_rssSource"},
        {"tts_provider", "import_type_tts"},
        {"txtTocRules", "import_type_txtTocRule"},
    };
    return Trans::tr(names.value(table, "import_type_other"));
}

}

void tellDamage(const QString& damaged, const Salvaged& salvaged)
{
    // What is missing, with how many, where that is known for all of a name.
    QMap<QString, std::optional<qint64>> missing;
    // Several tables can share a name, as unlisted ones do. One unknown count makes the sum
    // unknown for good: 3, unknown and 2 give no number, so the name is shown alone.
    for (const auto& [table, count] : salvaged.missing.asKeyValueRange()) {
        const QString name = nameOf(table);
        const auto sum = missing.value(name, 0);
        missing[name] = sum && count ? std::optional(*sum + *count) : std::nullopt;
    }
    QStringList parts;
    for (const auto& [name, count] : missing.asKeyValueRange())
        parts += count ? u"%1 (%2)"_qs.arg(name).arg(*count) : name;
    // Zero rescued rows come first, whatever is listed as missing.
    const char* const text = salvaged.rows == 0 ? "error_librarySetAside"
        : parts.isEmpty()                       ? "error_librarySalvaged"
                                                : "error_librarySalvagedPartly";
    start(warn(QString::fromLatin1(text), {{"missing", parts.join(u'\n')}, {"path", damaged}}),
        QStringLiteral("telling of a damaged library"));
}

}
