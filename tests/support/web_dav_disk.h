// A net disk over WebDAV on the loopback address, with a user "me" whose password is "pass: wörd".
#pragma once

#include <QProcess>
#include <QTcpServer>
#include <QTcpSocket>
#include <QTemporaryDir>
#include <QThread>

namespace reader {

class WebDavDisk {
public:
    WebDavDisk()
    {
        // Some free port.
        QTcpServer probe;
        probe.listen(QHostAddress::LocalHost);
        m_port = probe.serverPort();
        probe.close();
        m_server.start("rclone",
            {"serve", "webdav", m_folder.path(), "--addr", "127.0.0.1:" + QString::number(m_port), "--baseurl", "dav/disk",
                "--user", "me", "--pass", "pass: wörd", "--dir-cache-time", "0s"});
        m_server.waitForStarted();
        for (int i = 0; i < 100; ++i) {
            QTcpSocket socket;
            socket.connectToHost(QHostAddress::LocalHost, m_port);
            if (socket.waitForConnected(100))
                break;
            QThread::msleep(50);
        }
    }
    ~WebDavDisk()
    {
        m_server.terminate();
        if (!m_server.waitForFinished(3000))
            m_server.kill();
        m_server.waitForFinished();
    }
    QString url() const { return "http://127.0.0.1:" + QString::number(m_port) + "/dav/disk/"; }
    QString path(const QString& name = {}) const { return m_folder.filePath("com.mirt.reader/" + name); }

private:
    QTemporaryDir m_folder;
    QProcess m_server;
    quint16 m_port = 0;
};

}
