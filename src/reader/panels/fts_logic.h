// Searches the open book's stored chapters. The words are marked on the pages while they are typed.
#pragma once

#include "base/executors.h"
#include "base/reload.h"
#include "model/fts_result.h"
#include "reader/pages/page_data.h"
#include "reader/panels/place_list.h"

#include <qqmlregistration.h>

namespace reader {

class FtsLogic : public PlaceList {
    Q_OBJECT
    QML_ELEMENT
    QML_UNCREATABLE("")

public:
    explicit FtsLogic(Reader3rdLogic& reader);

    RecordModel* list() override { return &m_list; }
    // Searches without waiting for more to be typed.
    void searchFor(const QString& text);
    // The hits' chapters have got other addresses.
    void readdress(const QHash<QString, QString>& urls);
    Q_INVOKABLE void toFts(const QString& chapter);
    // The page of the first place where the words stand that found the hit.
    qint64 pageOf(const FtsResult& hit, const QString& query, Chapter& chapter, const ReaderPages& pages) const;

protected:
    void show() override { m_list.setRecords(inOrder(m_results)); }
    void search() override;

private:
    PageTask<> load();

    QList<FtsResult> m_results;
    // The words that found the hits.
    QString m_query;
    RecordList<FtsResult, &FtsResult::url> m_list {
        {"chapter", &FtsResult::url}, {"heading", &FtsResult::showTitle}, {"excerpt", &FtsResult::excerpt}};
    QTimer m_rest;
    SerialExecutor m_queries;
    Reload m_search {this, &FtsLogic::load, QStringLiteral("searching a book")};
};

}
