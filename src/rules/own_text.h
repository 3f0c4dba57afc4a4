// Which texts are a source's own. Pages fill in variables and links, too, and may well write a piece of a rule there: only what
// the rules hold as a whole counts.
#pragma once

#include <QString>

namespace reader {

class BaseSource;

namespace OwnText {

// The text is one of the source's rules, is assigned to a variable there, or stands in quotes.
bool isRule(const BaseSource& source, const QString& text);
// A rule writes this script into the options of a link: {"js":"…"}.
bool isScriptOfLink(const BaseSource& source, const QString& script);

}

}
