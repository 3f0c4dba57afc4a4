/*
 * Maps weights and response times of book sources to labels and colours, and completes addresses
 * that were given in short form. One table, kWeights, feeds the three maps, each of which is built
 * at its first use and then shared. loginPage tries its patterns from the plainest form to the
 * most doubtful one and returns an empty text when none fits.
 */
#include "model/source_ext.h"

#include "base/network_utils.h"
#include "base/reg_exps.h"

namespace reader {

namespace {

struct Weight {
    qint64 weight;
    // Ends the keys of its labels.
    const char* name;
    quint32 color;
};

// Each weight may occur only once: the maps are keyed by it, and a second row would replace the
// first.
constexpr Weight kWeights[] = {
    {0, "undetected", 0xFF9E9E9E},
    {-1, "noResults", 0xFFFFEB3B},
    {-2, "contentFail", 0xFFFFAB40},
    {-3, "tocFail", 0xFFFF9800},
    {-4, "bookFail", 0xFFFF5722},
    {-5, "searchFail", 0xFFFF5252},
    {-6, "netFail", 0xFFF44336},
};

// With the prefix "source_weight_short_", weight -3 gets "source_weight_short_tocFail". Being a
// QMap, the result runs from -6 up to 0, not in the order of the table.
QMap<qint64, QString> labels(const QString& prefix)
{
    QMap<qint64, QString> labels;
    for (const auto& [weight, name, color] : kWeights)
        labels.insert(weight, prefix + QLatin1StringView(name));
    return labels;
}

}

const QMap<qint64, QString>& sourceWeightShortDescriptions()
{
    static const auto table = labels(QStringLiteral("source_weight_short_"));
    return table;
}

const QMap<qint64, QString>& sourceWeightLongDescriptions()
{
    static const auto table = labels(QStringLiteral("source_weight_long_"));
    return table;
}

const QMap<qint64, Color>& sourceWeightColors()
{
    static const auto table = [] {
        QMap<qint64, Color> colors;
        for (const auto& [weight, name, color] : kWeights)
            colors.insert(weight, Color::fromArgb(color));
        return colors;
    }();
    return table;
}

// Each upper bound belongs to the next step: 999 is still green, 1000 is not. The initial -1 of a
// hit falls under the first case, as 0 does.
Color SourceExt::getSignalColor(qint64 respondTime)
{
    // Never measured, then good to bad.
    if (respondTime < 1)
        return Color::fromArgb(0xFF9E9E9E);
    if (respondTime < 1000)
        return Color::fromArgb(0xFF4CAF50);
    if (respondTime < 5000)
        return Color::fromArgb(0xFFFFB74D);
    if (respondTime < 15000)
        return Color::fromArgb(0xFFFF9800);
    if (respondTime < 30000)
        return Color::fromArgb(0xFFE65100);
    return Color::fromArgb(0xFFB71C1C);
}

QString SourceExt::feedAddress(const QString& sourceUrl)
{
    // A text that has a scheme, or that does not look like an address, comes back unchanged.
    return !sourceUrl.contains(u"://") && RegExps::url().hasMatch(sourceUrl) ? u"http://"_qs + sourceUrl : sourceUrl;
}

QString SourceExt::loginPage(const QString& site, const QString& loginUrl)
{
    // The patterns below are anchored at both ends and allow no white space, so a stray blank
    // around the link would make them fail.
    const QString link = loginUrl.trimmed();
    // "/user/login", but no comment and no pattern.
    static const Regex path(u"^/(?![/*])[^\\s(){}\"'<>;]+$"_qs);
    if (path.hasMatch(link))
        return NetworkUtils::getAbsoluteURL(site, link, false);
    if (!RegExps::url().hasMatch(link))
        return {};
    if (NetworkUtils::getBaseUrl(link))
        return link;
    // "www.site.com/login", but not "java.ajax(url)".
    static const Regex address(u"^[^\\s/?#:(){}\"'<>=,;]+(?::\\d+)?(?:[/?#]\\S*)?$"_qs);
    static const Regex file(u"^[^/?#]+\\.(?:php|html?|aspx?|jsp|do|cgi)(?=[/?#]|$)"_qs, Regex::IgnoreCase);
    if (!address.hasMatch(link))
        return {};
    if (file.hasMatch(link))
        return NetworkUtils::getAbsoluteURL(site, link, false);
    // The link takes over the site's scheme: http for an http site, https for every other.
    return (site.startsWith(u"http:", Qt::CaseInsensitive) ? u"http://"_qs : u"https://"_qs) + link;
}

}
