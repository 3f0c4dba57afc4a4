// Which texts are a source's own. Pages fill in variables and links, too, and may well write a piece of a rule there: only what
// the rules hold as a whole counts.
#pragma once

#include <QString>

namespace reader {

class BaseSource;

namespace OwnText {

// The text is one of the source's rules, is assigned to a variable there, or stands in quotes.
bool isRule(const BaseSource& source, const QString& text);
// The rule for an address, or any rule where that is a link, writes this script into its options: {"js":"…"}.
bool isScript(const BaseSource& source, const QString& address, const QString& script);

}

}
