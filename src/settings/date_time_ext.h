// Dates as people read them, and the calendar periods that history and statistics are grouped by. All in local time;
// weeks begin on Monday.
#pragma once

#include <QDateTime>
#include <QLocale>
#include <QString>

namespace reader::DateTimeExt {

// The language of month names, by its code. It is the program's own, whatever the system's locale; digits stay ASCII.
void setLocale(const QString& languageCode);
QLocale locale();

// The parts of a date that the skeleton names, as the language writes them: "yMMM" gives 2024年10月 or Oct 2024.
QString format(const QDateTime& date, const char* skeleton);

// yyyyMMddHHmmss, for file names.
QString toSerialString(const QDateTime& date);

// "5 minutes ago"; empty for dates before 2000, which no record really has.
QString ago(const QDateTime& date, const QDateTime& now = QDateTime::currentDateTime());

// The first and the last millisecond of the period that the date is in.
QDateTime startOfWeek(const QDateTime& date);
QDateTime endOfWeek(const QDateTime& date);
QDateTime startOfMonth(const QDateTime& date);
QDateTime endOfMonth(const QDateTime& date);
QDateTime startOfYear(const QDateTime& date);
QDateTime endOfYear(const QDateTime& date);

// Week 1 begins on the month's first Monday; the days before it are week 0.
int weekOfMonth(const QDateTime& date);
// Which week the date is in, with its first and last day.
QString weekOfMonthDescription(const QDateTime& date, const QDateTime& now = QDateTime::currentDateTime());

// What the date is grouped under: its day when in the current month, its month when in the current year, else its year.
QDate ymdGroup(QDate day, QDate today);
// The title of such a group.
QString ymdGroupString(const QDateTime& date, const QDateTime& now = QDateTime::currentDateTime());

}
