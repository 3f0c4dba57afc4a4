// The maker's pages and lists on the web. Their host is a setting; the default one leads nowhere.
#pragma once

#include "settings/prefs.h"

namespace reader {

struct NetLink {
    // Below the host.
    const char* path;
    QString url() const { return host() + QLatin1String(path); }

    // Whether the maker's host is known: the default one answers nobody.
    static bool areSet() { return host() != host.fallback(); }

    inline static const Pref<QString> host {"makerHost", QStringLiteral("https://reader.invalid"), Prefs::trustedBox};

    // Lists in JSON.
    static const NetLink notices;
    static const NetLink dialogs;
    static const NetLink versionLogs;
    static const NetLink feedback;
    // Pages.
    static const NetLink storeURL;
    static const NetLink question;
    static const NetLink privacy;
    static const NetLink guideline;
    static const NetLink plan;
    static const NetLink introduction;
};

inline constexpr NetLink NetLink::notices {"/json/notices.json"};
inline constexpr NetLink NetLink::dialogs {"/json/dialogs.json"};
inline constexpr NetLink NetLink::versionLogs {"/json/versions.json"};
inline constexpr NetLink NetLink::feedback {"/json/support.json"};
inline constexpr NetLink NetLink::storeURL {"/downloads/"};
inline constexpr NetLink NetLink::question {"/product/guide/question.html"};
inline constexpr NetLink NetLink::privacy {"/product/privacy/index.html"};
inline constexpr NetLink NetLink::guideline {"/product/guide/index.html"};
inline constexpr NetLink NetLink::plan {"/product/other/plan.html"};
inline constexpr NetLink NetLink::introduction {"/product/index.html"};

}
