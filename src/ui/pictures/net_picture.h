// Brings a picture from the network into a file: NetPicture { url: …; onFailed: (status, message) => … }
// The load ends with the object, or when the address changes.
#pragma once

#include "base/cancel_token.h"
#include "base/task.h"

#include <qqmlregistration.h>
#include <QObject>
#include <QQmlParserStatus>
#include <QVariantMap>

namespace reader {

class NetPicture : public QObject, public QQmlParserStatus {
    Q_OBJECT
    QML_ELEMENT
    Q_INTERFACES(QQmlParserStatus)
    Q_PROPERTY(QString url MEMBER m_url WRITE setUrl NOTIFY urlChanged)
    Q_PROPERTY(QVariantMap headers MEMBER m_headers)
    // Whose cover it is: its site is told what the book's source says.
    Q_PROPERTY(QVariant book MEMBER m_book)
    // Empty until it is there.
    Q_PROPERTY(QString file READ file NOTIFY changed)
    Q_PROPERTY(bool loading READ isLoading NOTIFY changed)
    // 0 to 1; negative when nobody knows.
    Q_PROPERTY(double progress READ progress NOTIFY progressChanged)

public:
    ~NetPicture() override;

    // Loads all that failed again: the network may be back.
    static void retry();

    void setUrl(const QString& url);
    const QString& file() const { return m_file; }
    bool isLoading() const { return m_loading; }
    double progress() const { return m_progress; }

    void classBegin() override { m_complete = false; }
    void componentComplete() override;

signals:
    void urlChanged();
    void changed();
    void progressChanged();
    // With the status of the server's answer; 0 when there was none, or no picture in it.
    void failed(int status, const QString& message);

private:
    void load();
    static Task<> run(QPointer<NetPicture> self);

    QString m_url;
    QVariantMap m_headers;
    QVariant m_book;
    QString m_file;
    bool m_complete = true;
    bool m_loading = false;
    double m_progress = -1;
    CancelToken m_cancel;
};

}
