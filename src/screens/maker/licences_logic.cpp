/*
 * Reads the list of licences from the program's own resources and cuts a long text into
 * paragraphs. The reading runs on the pool; an error thrown there reaches load() through its wait.
 */
#include "screens/maker/licences_logic.h"

#include "base/json.h"

#include <QFile>
#include <QRegularExpression>

namespace reader {

namespace {

QList<Licence> readLicences()
{
    QFile file(QStringLiteral(":/licences.json"));
    if (!file.open(QIODevice::ReadOnly))
        throw Error(file.errorString());
    QList<Licence> licences;
    for (const Json& entry : Json::parse(file.readAll().toStdString())) {
        const auto text = [&entry](const char* key) { return textOf(entry.at(key)).value_or(QString()); };
        // By position: the entry's "licence" becomes Licence::kind.
        licences.append({text("name"), text("licence"), text("text")});
    }
    return licences;
}

}

PageTask<> LicencesLogic::load() { m_licences.setRecords(co_await runOnPool(readLicences)); }

QStringList LicencesLogic::paragraphs(int row) const
{
    // They were broken for 80 columns: a narrow window would break them twice.
    static const QRegularExpression brokenLine(QStringLiteral("(?<=[^\\n]{56})\\n[ \\t]*(?=\\S)"));
    // A copy, as replace() works in place. A break is joined only after 56 or more characters: a
    // line of 70 runs on into the next, a heading of 20 keeps its break. Empty lines stay, and
    // split the paragraphs.
    QString text = m_licences.records().at(row).text;
    return text.replace(brokenLine, QStringLiteral(" ")).split(QStringLiteral("\n\n"));
}

}
