#include "only_program.h"

#include "application_links.h"
#include "settings/folder.h"
#include "ui/window/my_window.h"

#include <QCoreApplication>
#include <QCryptographicHash>
#include <QDataStream>
#include <QDeadlineTimer>
#include <QDebug>
#include <QLocalServer>
#include <QLocalSocket>
#include <QThread>

#include <cerrno>

#include <fcntl.h>
#include <sys/file.h>
#include <unistd.h>

namespace reader {

namespace {

// Longer than a program takes to end.
constexpr std::chrono::seconds patience(5);
constexpr char kActivationToken[] = "XDG_ACTIVATION_TOKEN";

QString usualSocket()
{
    const QByteArray folder = QCryptographicHash::hash(FsEntities::rootPath().toUtf8(), QCryptographicHash::Sha1);
    return FsEntities::tempPath() + '/' + QString::fromLatin1(folder.toHex().left(16));
}

// Only this user can write here, and the lock is free as soon as the program ends, however it ends.
class Lock {
public:
    Lock()
        : m_file(open(QFile::encodeName(Folder::doc().filePath(QStringLiteral(".lock"))).constData(),
              O_RDWR | O_CREAT | O_CLOEXEC, S_IRUSR | S_IWUSR))
    {
        // Where nothing can be written the folder serves as well. It names no socket.
        if (m_file < 0)
            m_file = open(QFile::encodeName(Folder::doc().directory()).constData(), O_RDONLY | O_DIRECTORY | O_CLOEXEC);
    }
    // Some network folders know no locks.
    bool take() const { return flock(m_file, LOCK_EX | LOCK_NB) == 0 || errno != EWOULDBLOCK; }

    // The temporary folder may be another one each time.
    void write(const QString& name) const
    {
        const QByteArray socket = name.toUtf8();
        if (ftruncate(m_file, 0) != 0 || pwrite(m_file, socket.constData(), size_t(socket.size()), 0) != socket.size())
            qWarning().noquote() << "--> a second start may not find this program:" << qt_error_string(errno);
    }
    QString read() const
    {
        QByteArray socket(4096, Qt::Uninitialized);
        socket.truncate(std::max<qsizetype>(pread(m_file, socket.data(), size_t(socket.size()), 0), 0));
        return socket.isEmpty() ? usualSocket() : QString::fromUtf8(socket);
    }

private:
    int m_file;
};

void receive(QLocalSocket* other)
{
    QDataStream stream(other);
    QStringList links;
    stream.startTransaction();
    stream >> links;
    if (!stream.commitTransaction())
        return;
    // Wayland lets nobody come to the front without it. Older versions don't send it.
    QByteArray token;
    stream >> token;
    if (!token.isEmpty())
        qputenv(kActivationToken, token);
    other->write("1");
    other->disconnectFromServer();
    MyWindow::show();
    ApplicationLinks::open(links);
}

void listen(const Lock& lock)
{
    auto* server = new QLocalServer(qApp);
    QObject::connect(server, &QLocalServer::newConnection, server, [server] {
        while (auto* other = server->nextPendingConnection()) {
            QObject::connect(other, &QLocalSocket::readyRead, other, [other] { receive(other); });
            QObject::connect(other, &QLocalSocket::disconnected, other, &QObject::deleteLater);
        }
    });
    QObject::connect(qApp, &QCoreApplication::aboutToQuit, server, &QLocalServer::close);
    const QString socket = usualSocket();
    QLocalServer::removeServer(socket);
    if (!server->listen(socket))
        qWarning().noquote() << "--> a second start won't find this program:" << server->errorString();
    lock.write(socket);
}

// Whether the program that has the lock took them. One that ends doesn't.
bool handOver(const QStringList& links, const QString& socket)
{
    QLocalSocket other;
    other.connectToServer(socket);
    if (!other.waitForConnected())
        return false;
    QByteArray message;
    QDataStream stream(&message, QIODevice::WriteOnly);
    stream << links << qgetenv(kActivationToken);
    other.write(message);
    return other.waitForReadyRead(int(std::chrono::milliseconds(patience).count()));
}

}

bool isOnlyProgram(const QStringList& links)
{
    static const Lock lock;
    for (const QDeadlineTimer deadline(patience); !lock.take(); QThread::msleep(50)) {
        if (handOver(links, lock.read()))
            return false;
        if (deadline.hasExpired()) {
            qWarning().noquote() << "--> the other program doesn't answer";
            return false;
        }
    }
    // A disk that was pulled out comes back without the lock, and the program may still run.
    if (handOver(links, usualSocket()))
        return false;
    listen(lock);
    return true;
}

}
