// Times as scripts write them, and patterns such as "YYYY/MM/DD HH:mm".
#pragma once

#include <QDateTime>

namespace reader::TimeFormat {

// 2024/1/5, 2024-01-05 10:20:30.5, with a zone or without, or as mail headers write it. Throws an Error otherwise.
QDateTime parse(const QString& text);
// In the language of the program. Throws an Error for a blank pattern.
QString format(const QDateTime& time, const QString& pattern);

}
