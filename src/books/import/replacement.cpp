/*
 * Words the question an import asks before it overwrites what the user has, and carries the
 * overwriting out once he agrees. Asking changes nothing: each replacement brings its own task,
 * which starts only in the second step.
 */
#include "books/import/replacement.h"

#include "base/enum_names.h"
#include "base/screen.h"
#include "settings/trans.h"

namespace reader {

namespace {

// As many as a dialog has room for.
constexpr qsizetype kNames = 20;

QString lineOf(const Replacement& replacement)
{
    const QStringList& names = replacement.names;
    const QString kind = Trans::tr("import_type_" + enumName(replacement.type));
    const QString rest = names.size() > kNames ? u"…"_qs : QString();
    return u"%1 (%2): %3"_qs.arg(
               kind, QString::number(names.size()), names.mid(0, kNames).join(Trans::tr("common_nameSeparator")))
        + rest;
}

}

Task<bool> confirmReplacements(QList<Replacement> replacements)
{
    // The first entry decides the wording for all, so the list must not be empty.
    const bool areBooks = replacements.first().type == ImportType::book;
    QStringList lines {Trans::tr(areBooks ? "import_replace_books" : "import_replace_tips")};
    QString file;
    for (const Replacement& replacement : replacements) {
        // The exchange gives back the previous path and leaves the current one in `file`, so a
        // path gets a line only where it changes: a.json, a.json, b.json make two lines.
        if (replacement.file != std::exchange(file, replacement.file))
            lines.append(file);
        lines.append(lineOf(replacement));
    }
    if (std::ranges::any_of(replacements, &Replacement::hasSecrets))
        lines.append(Trans::tr("import_replace_secrets"));
    const Question question {.title = Trans::tr("import_replace_title"),
        .text = lines.join(u'\n'),
        .answers = {{Trans::tr("import_replace_keep")}, {Trans::tr("import_replace_replace"), Question::Tone::danger}}};
    // Answers count from 0 in the order above: 1 replaces, anything else keeps.
    co_return co_await Screen::shared().ask(question) == 1;
}

Task<QList<ImportResult>> replaceAll(QList<Replacement> replacements)
{
    QList<ImportResult> results;
    for (const Replacement& replacement : replacements) {
        // One after the other: when one throws, those behind it don't run.
        co_await replacement.run();
        // Books have come in already.
        if (replacement.type != ImportType::book)
            results.append({replacement.type, replacement.names.size(), replacement.off});
    }
    co_return QList<ImportResult>(results);
}

}
