// How people call a language.
#pragma once

#include <QString>

namespace reader {

// "中文（中国）" for "zh-CN", in the program's language. What is no code stays as it is.
QString languageName(const QString& code);

}
