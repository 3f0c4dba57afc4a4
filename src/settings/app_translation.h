// The texts of the program by key, one table a language. They stand in texts/, one file a section and one entry a line.
#pragma once

#include "settings/locale.h"

#include <QHash>

#include <vector>

namespace reader::AppTranslation {

using Table = QHash<QString, QString>;

struct Translation {
    // Of the language, such as "zh_CN".
    QString name;
    Table table;
};

const std::vector<Translation>& translations();

// Adds texts by key and language, as the files hold them: {"common_yes": {"en_US": "Yes", "zh_CN": "是"}}.
void add(std::vector<Translation>& translations, const Json& texts);

// The tables to ask for a text in that language, one after another.
std::vector<const Table*> tablesFor(const Locale& locale, const std::vector<Translation>& translations);

}
