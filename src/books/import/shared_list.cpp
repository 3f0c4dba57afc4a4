/*
 * Finds the records of a list that hold secrets, and lets the user call the export off, send the
 * secrets along or have them emptied. The search and the emptying run on the pool, with the
 * question between them. The list is shared with the caller, who finds the emptied one in the same
 * place.
 */
#include "books/import/shared_list.h"

#include "base/screen.h"
#include "base/secrets.h"
#include "books/import/json_import.h"
#include "settings/trans.h"

namespace reader {

namespace {

// As many as a dialog has room for.
constexpr qsizetype kLines = 12;

// "My voice: Authorization", for each record that holds any.
QStringList secretsOf(const Json& list)
{
    QStringList lines;
    qsizetype place = -1;
    for (const Json& record : list) {
        // Records without secrets count too: nameOfEntry gets the place in the whole list.
        ++place;
        QStringList names;
        for (const Secrets::Secret& secret : Secrets::in(record))
            names.append(secret.name);
        names.removeDuplicates();
        if (!names.isEmpty())
            lines.append(nameOfEntry(record, place) + u": "_qs + names.join(u", "_qs));
    }
    return lines;
}

}

Task<bool> askAboutSecrets(std::shared_ptr<Json> list)
{
    const QStringList secrets = co_await runOnPool([list] { return secretsOf(*list); });
    if (secrets.isEmpty())
        co_return true;
    // The number is that of records: one with two secrets counts once.
    QStringList lines {Trans::tr("common_exportSecrets", {{"n", QString::number(secrets.size())}})};
    lines += secrets.mid(0, kLines);
    if (secrets.size() > kLines)
        lines += u"…"_qs;
    const Question question {.title = Trans::tr("common_export"),
        .text = lines.join(u'\n'),
        .answers = {{Trans::tr("common_cancel"), Question::Tone::quiet}, {Trans::tr("common_exportWith"), Question::Tone::danger},
            {Trans::tr("common_exportWithout")}}};
    const auto answer = co_await Screen::shared().ask(question);
    if (answer == 2)
        co_await runOnPool([list] { *list = Secrets::without(std::move(*list)); });
    // Answer 0 calls it off.
    co_return answer == 1 || answer == 2;
}

}
