// A document from the network: "/markdown?url=…&title=…".
#pragma once

#include "base/reload.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

// Holds one document with its title and the progress of its download. The title comes from the
// page's parameters and stays constant, while text and progress change during load(), which
// m_reload starts once the page is ready.
class MarkdownLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QString title READ title CONSTANT)
    Q_PROPERTY(QString text READ text NOTIFY changed)
    // Of the download, 0 to 1.
    Q_PROPERTY(double progress READ progress NOTIFY changed)
    Q_PROPERTY(reader::Reload* reload READ reload CONSTANT)

public:
    QString title() const { return parameter(QStringLiteral("title")).value_or(QString()); }
    const QString& text() const { return m_text; }
    double progress() const { return m_progress; }
    Reload* reload() { return &m_reload; }
    Q_INVOKABLE void open(const QString& link) const;

signals:
    // Shared by text and progress, so each step of the download makes QML read both again.
    void changed();

protected:
    void onReady() override { m_reload.now(); }

private:
    PageTask<> load();

    QString m_text;
    double m_progress = 0;
    Reload m_reload {this, &MarkdownLogic::load, QStringLiteral("loading a document")};
};

}
