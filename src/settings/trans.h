// The texts shown to the user, by key.
#pragma once

#include "settings/locale.h"

#include <QList>
#include <QString>

#include <utility>

namespace reader {

// Fired when the texts are in another language.
struct LanguageEvent { };

namespace Trans {

// Names and values.
using Parameters = QList<std::pair<QString, QString>>;

// The text in the current language, from any thread. The key when there is none, or before a language is set.
QString tr(const QString& key);
// "@name" in the text stands for the parameter of that name; they are put in one after another, in the given order.
QString tr(const QString& key, const Parameters& parameters);

void setLocale(const Locale& locale);

}

}
