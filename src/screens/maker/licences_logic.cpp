#include "screens/maker/licences_logic.h"

#include "base/json.h"

#include <QFile>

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
        licences.append({text("name"), text("licence"), text("text")});
    }
    return licences;
}

}

PageTask<> LicencesLogic::load() { m_licences.setRecords(co_await runOnPool(readLicences)); }

QStringList LicencesLogic::paragraphs(int row) const { return m_licences.records().at(row).text.split(QStringLiteral("\n\n")); }

}
