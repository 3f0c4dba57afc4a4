// What sites write around the values that their pages give.
#pragma once

#include <QString>

namespace reader {

// Without "作者：" and without "字数：".
QString pureAuthor(const QString& text);
QString pureWordCount(const QString& text);

QString withoutFragment(const QString& link);
// An address as links are compared: without its fragment, and the same whether or not its characters are escaped.
QString comparableLink(const QString& link);

}
