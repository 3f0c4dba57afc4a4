// Small tests by which the rule engine tells what kind of text or rule it holds, and its shared patterns.
#pragma once

#include "base/regex.h"

#include <QByteArray>

namespace reader {

// Script pieces in rules and templates of addresses: group 1 between "<js>" and "</js>", group 2 all behind "@js:".
const Regex& kJsMatcher();
const Regex& kHtmlMatcher();
// The characters that no JSONPath rule holds.
const Regex& kRegexNotJsonPath();

namespace AppPattern {
const Regex& xmlContentTypeRegex();
}

namespace AnaRegExps {
// A text that is an address as a whole.
const Regex& url();
}

namespace StringExtensions {

bool isXml(const QString& text);
bool isJson(const QString& text);
// Whether a rule without a prefix that names its syntax is read as JSONPath.
bool maybeJsonPath(const QString& rule);
// Everything but ASCII letters and digits as %xx or %uxxxx, without leading zeros: some sites want their queries so.
QString escape(const QString& text);
// With a line feed in place of every "<br>" tag, whatever stands in the tag. Only lower-case ones.
QString removeBr(const QString& text);
// The digit of a name such as "chapter_3.html", or 0.
int getSequenceNumber(const QString& address);

}

namespace Uint8ListExtensions {
QString toHexString(const QByteArray& bytes);
}

}
