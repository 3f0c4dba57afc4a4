// Runs a copy of a book source from a search, or from its last category, down to a chapter, and shows the log of each step.
// A run ends with the page: what its author mends next mustn't wait for it.
#pragma once

#include "base/logger.h"
#include "base/page_task.h"
#include "model/book_source.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>
#include <QTimer>

namespace reader {

class SourceDebugLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString name READ name CONSTANT)
    Q_PROPERTY(QString url READ url CONSTANT)
    Q_PROPERTY(bool debugging READ isDebugging NOTIFY changed)
    // The source has categories.
    Q_PROPERTY(bool discovers READ discovers NOTIFY changed)

public:
    SourceDebugLogic();

    QString name() const { return m_source->bookSourceName; }
    QString url() const { return m_source->bookSourceUrl; }
    bool isDebugging() const { return m_debugging; }
    bool discovers() const { return m_discovers; }

    // One run at a time.
    Q_INVOKABLE void debugSource(const QString& keyword);
    Q_INVOKABLE void debugDiscovery();

signals:
    void changed();
    // A run begins with an empty log.
    void cleared();
    void logged(const QString& lines);

protected:
    void onInit() override;
    void onReady() override;
    void onClose() override { m_source->cancelToken->cancel(); }

private:
    PageTask<> findCategories();
    void begin(std::function<Task<bool>()> job);
    PageTask<> run(std::function<Task<bool>()> job);

    BookSourcePtr m_source = std::make_shared<BookSource>();
    const std::shared_ptr<Logger> m_logger = Logger::create(QStringLiteral("com.mirt.reader.source_debug"));
    // A run may write thousands a second.
    QString m_lines;
    QTimer m_flush;
    bool m_debugging = false;
    bool m_discovers = false;
};

}
