#include "only_program.h"

#include "settings/folder.h"
#include "ui/window/my_window.h"

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QLocalServer>
#include <QLocalSocket>

namespace reader {

bool isOnlyProgram()
{
    const QByteArray folder = QCryptographicHash::hash(FsEntities::documentsPath().toUtf8(), QCryptographicHash::Sha1);
    const QString name = QStringLiteral("reader-") + QString::fromLatin1(folder.toHex());

    // Only one can hold the name, and it is free as soon as the program ends, however it ends.
    auto* server = new QLocalServer(qApp);
    server->setSocketOptions(QLocalServer::AbstractNamespaceOption);
    QObject::connect(server, &QLocalServer::newConnection, server, [server] {
        server->nextPendingConnection()->deleteLater();
        MyWindow::show();
    });
    QObject::connect(qApp, &QCoreApplication::aboutToQuit, server, &QLocalServer::close);
    if (server->listen(name))
        return true;

    QLocalSocket other;
    other.setSocketOptions(QLocalSocket::AbstractNamespaceOption);
    other.connectToServer(name);
    if (other.waitForConnected(2000))
        return false;
    // It ended just now.
    server->listen(name);
    return true;
}

}
