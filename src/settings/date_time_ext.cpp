#include "settings/date_time_ext.h"

#include "settings/trans.h"

#include <unicode/datefmt.h>
#include <unicode/smpdtfmt.h>

#include <map>
#include <memory>

namespace reader {

namespace {

constexpr qint64 kMinute = 60;
constexpr qint64 kHour = 60 * kMinute;
constexpr qint64 kDay = 24 * kHour;
constexpr qint64 kYear = 365 * kDay;
constexpr qint64 kYear2000 = 946684800;

QLocale& currentLocale()
{
    static QLocale locale(QLocale::Chinese);
    return locale;
}

QDate day(const QDateTime& date) { return date.toLocalTime().date(); }
QDate monday(QDate day) { return day.addDays(1 - day.dayOfWeek()); }
QDate firstOfMonth(QDate day) { return QDate(day.year(), day.month(), 1); }
QDate firstOfYear(QDate day) { return QDate(day.year(), 1, 1); }

// Days are counted in the calendar: where clocks change, one isn't 24 hours long, and may begin at one o'clock.
QDateTime justBefore(QDate next) { return next.startOfDay().addMSecs(-1); }

int weekOfMonth(QDate day)
{
    const int firstWeekday = firstOfMonth(day).dayOfWeek();
    const int daysBeforeMonday = firstWeekday == 1 ? 0 : 8 - firstWeekday;
    return (day.day() - daysBeforeMonday + 6) / 7;
}

// Kept, since making one takes a tenth of a millisecond, and lists write a date in each row. Null when there is none.
const icu::DateFormat* formatOf(const char* skeleton)
{
    thread_local std::map<QByteArray, std::unique_ptr<icu::DateFormat>> formats;
    const QByteArray locale = (currentLocale().name() + u"@numbers=latn"_qs).toLatin1();
    auto& format = formats[locale + ' ' + skeleton];
    if (!format) {
        UErrorCode status = U_ZERO_ERROR;
        format.reset(icu::DateFormat::createInstanceForSkeleton(skeleton, icu::Locale(locale.constData()), status));
        if (U_FAILURE(status))
            format.reset();
    }
    return format.get();
}

QString counted(qint64 number, const char* unit)
{
    const QString digits = QString::number(number);
    return digits + Trans::tr(unit, {{"n", digits}});
}

QString monthAndDay(QDate day) { return QString::number(day.month()) + u'/' + QString::number(day.day()); }

}

void DateTimeExt::setLocale(const QString& languageCode)
{
    const QLocale locale(languageCode);
    currentLocale() = locale.language() == QLocale::C ? QLocale(QLocale::Chinese) : locale;
}

QLocale DateTimeExt::locale() { return currentLocale(); }

QString DateTimeExt::format(const QDateTime& date, const char* skeleton)
{
    const icu::DateFormat* format = formatOf(skeleton);
    if (!format)
        return currentLocale().toString(date.toLocalTime().date(), QLocale::ShortFormat);
    icu::UnicodeString text;
    format->format(double(date.toMSecsSinceEpoch()), text);
    return QString(reinterpret_cast<const QChar*>(text.getBuffer()), text.length());
}

QString DateTimeExt::toSerialString(const QDateTime& date) { return date.toLocalTime().toString(u"yyyyMMddHHmmss"); }

QString DateTimeExt::ago(const QDateTime& date, const QDateTime& now)
{
    const qint64 then = date.toSecsSinceEpoch();
    if (then < kYear2000)
        return {};
    const qint64 passed = now.toSecsSinceEpoch() - then;
    if (passed < kMinute)
        return Trans::tr("time_just");
    if (passed < kHour)
        return counted(passed / kMinute, "time_minutesAgo");
    if (passed < kDay)
        return counted(passed / kHour, "time_hoursAgo");
    if (passed < kYear)
        return counted(passed / kDay, "time_daysAgo");
    return counted(passed / kYear, "time_yearsAgo");
}

QDateTime DateTimeExt::startOfWeek(const QDateTime& date) { return monday(day(date)).startOfDay(); }

QDateTime DateTimeExt::endOfWeek(const QDateTime& date) { return justBefore(monday(day(date)).addDays(7)); }

QDateTime DateTimeExt::startOfMonth(const QDateTime& date) { return firstOfMonth(day(date)).startOfDay(); }

QDateTime DateTimeExt::endOfMonth(const QDateTime& date) { return justBefore(firstOfMonth(day(date)).addMonths(1)); }

QDateTime DateTimeExt::startOfYear(const QDateTime& date) { return firstOfYear(day(date)).startOfDay(); }

QDateTime DateTimeExt::endOfYear(const QDateTime& date) { return justBefore(firstOfYear(day(date)).addYears(1)); }

int DateTimeExt::weekOfMonth(const QDateTime& date) { return reader::weekOfMonth(day(date)); }

QString DateTimeExt::weekOfMonthDescription(const QDateTime& date, const QDateTime& now)
{
    const QDate first = monday(day(date));
    const QDate today = day(now);
    const int week = reader::weekOfMonth(first);
    const bool isThisWeek = firstOfMonth(today) == firstOfMonth(first) && reader::weekOfMonth(today) == week;
    const QString label = isThisWeek ? Trans::tr("time_thisWeek")
                                     : Trans::joined({QString::number(first.year()), currentLocale().monthName(first.month()),
                                           Trans::tr("time_nthWeek", {{"n", QString::number(week)}})});
    return label + u' ' + monthAndDay(first) + u'~' + monthAndDay(first.addDays(6));
}

QDate DateTimeExt::ymdGroup(QDate day, QDate today)
{
    if (day.year() != today.year())
        return firstOfYear(day);
    return day.month() == today.month() ? day : firstOfMonth(day);
}

QString DateTimeExt::ymdGroupString(const QDateTime& date, const QDateTime& now)
{
    const QDate that = day(date);
    if (date.msecsTo(now) < 7 * kDay * 1000)
        return that.toString(u"yyyy-MM-dd");
    return that.toString(that.year() == day(now).year() ? u"yyyy-MM" : u"yyyy");
}

}
