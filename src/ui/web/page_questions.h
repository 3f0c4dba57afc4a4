// What a web page may ask the user: one thing at a time, no more than three between two clicks in it, and nothing while it
// lies below something else. All the rest is refused at once, so that a page can't keep anybody from leaving.
//
// QML passes on what the engine is asked. `answer` gets what the user chose, or nothing; it isn't called once the page is gone.
#pragma once

#include "base/page_task.h"

#include <QColor>
#include <QJSValue>
#include <QObject>
#include <QUrl>
#include <QVariant>
#include <qqmlregistration.h>

namespace reader {

class PageQuestions : public QObject {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(bool inSight MEMBER m_inSight)

public:
    bool isInSight() const { return m_inSight; }
    // Null when the question is refused. Else the question lasts as long as what this gives.
    std::shared_ptr<void> begin();
    void clicked();
    // Whether another program may come up: once for each click.
    bool takeClick() { return std::exchange(m_hasClick, false); }

    Q_INVOKABLE void alert(const QUrl& site, const QString& message, const QJSValue& answer);
    Q_INVOKABLE void confirm(const QUrl& site, const QString& message, const QJSValue& answer);
    Q_INVOKABLE void prompt(const QUrl& site, const QString& message, const QString& text, const QJSValue& answer);
    // Gives {user, password}.
    Q_INVOKABLE void signIn(const QUrl& site, const QJSValue& answer);
    Q_INVOKABLE void pickColor(const QColor& color, const QJSValue& answer);
    // Gives paths. The types are extensions or MIME types, as the page names them.
    Q_INVOKABLE void pickFiles(const QUrl& site, const QStringList& types, bool canBeMany, const QJSValue& answer);

private:
    void show(const QString& view, const QVariantMap& properties, const QJSValue& answer);
    PageTask<> wait(Deferred<QVariant> chosen, std::shared_ptr<void> question, QJSValue answer);

    std::weak_ptr<void> m_open;
    bool m_inSight = true;
    int m_count = 0;
    bool m_hasClick = false;
};

}
