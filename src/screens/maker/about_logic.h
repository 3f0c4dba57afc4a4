// The program's version, and the maker's pages about it.
#pragma once

#include "base/version.h"
#include "settings/net_link.h"
#include "settings/trans.h"
#include "ui/navigation/logic.h"
#include "ui/web/open_link.h"

#include <qqmlregistration.h>
#include <QCoreApplication>
#include <QDate>

namespace reader {

// Gives a page the program's version text and the current year, and opens the maker's web pages by
// the key of their title. Nothing is kept between calls except the table of links; the page and
// its title are both found from the one key.
class AboutLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString version READ version CONSTANT)
    Q_PROPERTY(int year READ year CONSTANT)

public:
    // Version 1.2.0 with build number 34 reads "1.2.0(34)".
    static QString version() { return u"%1(%2)"_qs.arg(QCoreApplication::applicationVersion()).arg(kBuildNumber); }
    static int year() { return QDate::currentDate().year(); }
    // By the key of its title.
    Q_INVOKABLE static void open(const QString& page)
    {
        // Built at the first call and kept for all later ones.
        static const QHash<QString, NetLink> links {{"mine_about_introduction", NetLink::introduction},
            {"mine_about_plan", NetLink::plan}, {"mine_about_guideline", NetLink::guideline},
            {"mine_about_privacy", NetLink::privacy}};
        // An unknown key opens nothing, and makerAnswers() is not even asked for it.
        if (const auto link = links.constFind(page); link != links.constEnd() && makerAnswers())
            openWeb(link->url(), Trans::tr(page));
    }
};

}
