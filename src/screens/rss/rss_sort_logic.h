// A feed: a list of articles for each of its categories.
#pragma once

#include "base/reload.h"
#include "screens/rss/rss_article_logic.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

class RssSortLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString name READ name CONSTANT)
    // An RssArticleLogic for each category. Two may have one name.
    Q_PROPERTY(QList<QObject*> categories READ categories NOTIFY changed)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)

public:
    QString name() const { return shortened(m_source->sourceName); }
    QList<QObject*> categories() const;
    Reload* reload() { return &m_reload; }

signals:
    void changed();

protected:
    void onInit() override;
    void onReady() override { m_reload.now(); }
    void onClose() override { m_source->cancelToken->cancel(); }

private:
    PageTask<> load();

    RssSourcePtr m_source = std::make_shared<RssSource>();
    std::vector<std::unique_ptr<RssArticleLogic>> m_categories;
    Reload m_reload {this, &RssSortLogic::load, QStringLiteral("loading the categories of a feed")};
};

}
