/*
 * Reads times by a pattern for numeric dates, then by Qt's mail and text formats, and writes them
 * after turning a script's pattern letters into Qt's.
 */
#include "rules/time_format.h"

#include "base/regex.h"
#include "base/task.h"

#include <QLocale>

namespace reader {

QDateTime TimeFormat::parse(const QString& text)
{
    static const Regex pattern(
        u"^(\\d{4})[-/](\\d{1,2})[-/](\\d{1,2})(?:[T ]+(\\d{1,2}):(\\d{1,2})(?::(\\d{1,2})(?:[.,](\\d+))?)?)?\\s*(Z|[+-]\\d{2}:?\\d{2})?$"_qs,
        Regex::IgnoreCase);
    QDateTime time;
    // Groups 1 to 3 are the date, 4 to 7 the clock and 8 the zone. Without a clock its numbers are
    // 0, which is midnight.
    if (const auto match = pattern.match(text.trimmed())) {
        const auto number = [&](int group) { return match->text(group).toInt(); };
        // Digits behind the point are a fraction: "5" becomes 500 and "123456" becomes 123.
        const int milliseconds = match->text(7).leftJustified(3, u'0').left(3).toInt();
        const QDate date(number(1), number(2), number(3));
        const QTime clock(number(4), number(5), number(6), milliseconds);
        const QString zone = match->text(8).remove(u':');
        // Only a zone makes it UTC; nothing is converted to the local time.
        time = QDateTime(date, clock, zone.isEmpty() ? Qt::LocalTime : Qt::UTC);
        if (zone.size() > 1) {
            // "+08:00" has lost its colon and gives 28800 seconds, which are taken off: 10:00
            // there is 02:00 in UTC. "Z" needs no shift.
            const int offset = zone.mid(1, 2).toInt() * 3600 + zone.mid(3, 2).toInt() * 60;
            time = time.addSecs(zone.startsWith(u'-') ? offset : -offset);
        }
    } else {
        time = QDateTime::fromString(text.trimmed(), Qt::RFC2822Date);
        if (!time.isValid())
            time = QDateTime::fromString(text.trimmed(), Qt::TextDate);
    }
    // Also catches dates that fit the pattern but don't exist, such as 2024-02-31.
    if (!time.isValid())
        throw Error("no time: " + text);
    return time;
}

QString TimeFormat::format(const QDateTime& time, const QString& pattern)
{
    if (pattern.trimmed().isEmpty())
        throw Error(QStringLiteral("an empty pattern for a time"));
    // Scripts write years and days in either case.
    static const Regex letters(u"'[^']*'|[Yy]+|E+|[DS]"_qs);
    // Quoted text matches first and stays. Each D is replaced by itself, so "DD" becomes "dd" and
    // "SSS" becomes "zzz", while a run of Y or E is replaced as a whole.
    const QString format = letters.replace(pattern, [](const Regex::Match& match) {
        switch (match.text().front().unicode()) {
        case u'Y':
        case u'y':
            return match.length() == 2 ? u"yy"_qs : u"yyyy"_qs;
        case u'E':
            return match.length() < 4 ? u"ddd"_qs : u"dddd"_qs;
        case u'D':
            return u"d"_qs;
        case u'S':
            return u"z"_qs;
        default:
            return match.text();
        }
    });
    return QLocale().toString(time, format);
}

}
