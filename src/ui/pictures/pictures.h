// The pictures that views show, cut to their size and with round corners, so that a long shelf costs no more memory than
// what can be seen. In QML: Image { source: Pictures.url(file, radius, fillMode); sourceSize: … }
#pragma once

#include "base/subscription.h"

#include <qqmlregistration.h>
#include <QColor>
#include <QObject>
#include <QQuickAsyncImageProvider>

namespace reader {

struct PlaceholderPicture {
    Q_GADGET
    // Empty: a cover that is drawn.
    Q_PROPERTY(QString file MEMBER file)
    // The title is written on it.
    Q_PROPERTY(bool titled MEMBER titled)

public:
    QString file;
    bool titled = false;
};

class Pictures : public QObject {
    Q_OBJECT
    QML_ELEMENT
    QML_SINGLETON
    // Grows when files come in or go, or the default cover changes: the same name may then have another url().
    Q_PROPERTY(int revision MEMBER m_revision NOTIFY replaced)

public:
    Pictures();

    // The source of an Image that shows the file. The radius counts pixels of the picture; the fill mode is Image's.
    Q_INVOKABLE static QString url(const QString& file, double radius, int fillMode);
    // The same for a picture of the network, kept on disk. Its site is told which page it belongs to.
    static QString remote(const QString& address, const QString& page);
    // The same with a cover that is drawn; each title has its own cloth.
    Q_INVOKABLE static QString drawnCover(const QString& title, double radius);
    // What stands for a book without a picture from the network: its own file, the user's default cover, or a drawn one.
    Q_INVOKABLE static reader::PlaceholderPicture placeholder(const QString& src, const QString& title, bool coverEmbedded);
    // A file of the picture folder; empty when it isn't there, or the name leads elsewhere.
    Q_INVOKABLE static QString localFile(const QString& name);
    // The ground of a name's first letter.
    Q_INVOKABLE static QColor letterColor(const QString& text);
    Q_INVOKABLE static QString firstLetter(const QString& text);

signals:
    void replaced();

private:
    int m_revision = 0;
    Subscription m_files;
    Subscription m_cover;
};

// Decodes on the pool.
class PictureProvider : public QQuickAsyncImageProvider {
public:
    QQuickImageResponse* requestImageResponse(const QString& id, const QSize& requestedSize) override;
};

}
