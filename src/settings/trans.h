// The texts shown to the user, by key.
#pragma once

#include "settings/locale.h"

#include <QList>
#include <QStringList>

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

// Texts and names put together, with blanks between them in languages that write blanks.
QString joined(const QStringList& texts);

void setLocale(const Locale& locale);

}

}
