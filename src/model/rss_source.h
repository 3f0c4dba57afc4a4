// A site whose pages are read as lists of articles.
#pragma once

#include "model/rule_data.h"

#include <QDateTime>

#include <memory>

namespace reader {

class RssSource;
using RssSourcePtr = std::shared_ptr<RssSource>;

// What is stored and exchanged.
struct RssSourceFields {
    // Names the source.
    QString sourceUrl;
    QString sourceName;
    QString sourceIcon;
    QString sourceGroup;
    QString sourceComment;
    bool enabled = true;
    QString variableComment;
    QString jsLib;
    bool enabledCookieJar = true;
    QString concurrentRate;
    QString header;
    QString loginUrl;
    QString loginUi;
    QString loginCheckJs;
    QString coverDecodeJs;
    QString sortUrl;
    // Opens one page instead of lists of articles.
    bool singleUrl = true;
    // 0 and 1 are lists, 2 is a grid.
    qint64 articleStyle = 0;
    QString ruleArticles;
    QString ruleNextPage;
    QString ruleTitle;
    QString rulePubDate;
    QString ruleDescription;
    QString ruleImage;
    QString ruleLink;
    QString ruleContent;
    QString contentWhitelist;
    QString contentBlacklist;
    QString style;
    bool enableJs = true;
    bool loadWithBaseUrl = true;
    bool cacheFirst = false;
    bool preload = false;
    bool showWebLog = false;
    QString injectJs;
    qint64 lastUpdateTime = QDateTime::currentMSecsSinceEpoch();
    qint64 customOrder = 0;
    qint64 type = 0;
    QString userid;
    QString usertocken;
    QString reserved;

    // Fails for anything but an object, and at a text of another kind. An absent switch is off.
    static RssSourceFields fromJson(const Json& json);
    Json toJson() const;
};

class RssSource : public RssSourceFields, public RuleDataInterface {
public:
    explicit RssSource(RssSourceFields fields = {}) : RssSourceFields(std::move(fields)) { }

    static RssSourcePtr fromJson(const Json& json);
    Json toJson() const override { return RssSourceFields::toJson(); }
    // The copy may ask the user, too, when the source may.
    RssSourcePtr copyWith() const;

    QString key() const override { return sourceUrl; }
    std::optional<QString> headerRule() const override { return header; }
    bool usesCookieJar() const override { return enabledCookieJar; }

    // Runs a script for this source. Null when it fails.
    Json evalJS(const QString& code);
};

}
