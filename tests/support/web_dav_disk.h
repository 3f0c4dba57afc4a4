// A net disk over WebDAV on the loopback address, with a user "me" whose password is "pass: wörd".
#pragma once

#include "support/test_site.h"

#include <QFileInfo>
#include <QProcess>
#include <QRegularExpression>
#include <QTcpSocket>
#include <QTemporaryDir>

namespace reader {

class WebDavDisk {
public:
    // A strict one finds files only without a slash behind them, sends whoever leaves out a folder's slash to the right address,
    // as Apache does, and lists no name that begins with a dot, as nginx does.
    explicit WebDavDisk(bool isStrict = false) : m_isStrict(isStrict)
    {
        m_server.setReadChannel(QProcess::StandardError);
        m_server.start("rclone",
            {"serve", "webdav", m_folder.path(), "--addr", "127.0.0.1:0", "--baseurl", "dav/disk", "--user", "me", "--pass",
                "pass: wörd", "--dir-cache-time", "0s"});
        // It tells its port once it listens.
        static const QRegularExpression address("http://127\\.0\\.0\\.1:(\\d+)/");
        QString told;
        while (m_port == 0 && m_server.waitForReadyRead(60'000)) {
            told += QString::fromUtf8(m_server.readAll());
            m_port = address.match(told).captured(1).toUShort();
        }
        m_front.onOthers([this](const TestSite::Request& request) { return answer(request); });
    }
    ~WebDavDisk()
    {
        m_server.terminate();
        if (!m_server.waitForFinished(3000))
            m_server.kill();
        m_server.waitForFinished();
    }
    QString url() const
    {
        return m_isStrict ? m_front.url("/dav/disk/") : "http://127.0.0.1:" + QString::number(m_port) + "/dav/disk/";
    }
    // On the other way, some services only take files, and not those of every name.
    void refuse(const QByteArrayList& methods, const QByteArray& end = {})
    {
        const QMutexLocker lock(&m_mutex);
        m_refused = methods;
        m_refusedEnd = end;
    }
    // Another way to the same disk, which breaks at the nth request of this method whose address ends so, with it or before it.
    QString brokenUrl() const { return m_front.url("/dav/disk/"); }
    void breakAt(const QByteArray& method, const QByteArray& end, int nth = 1, bool isDone = false)
    {
        const QMutexLocker lock(&m_mutex);
        m_break = {method, end, nth, isDone};
    }
    void mend() { breakAt({}, {}, 0); }
    // What the function gives is the answer there, in place of the disk's. It may take its time.
    void onRequest(std::function<std::optional<TestSite::Answer>(const TestSite::Request&)> function)
    {
        const QMutexLocker lock(&m_mutex);
        m_onRequest = std::move(function);
    }
    // What came that way, by the ends of the addresses.
    QStringList sentFiles() const
    {
        QStringList names;
        for (const TestSite::Request& request : m_front.requests()) {
            if (request.method == "PUT")
                names += QString::fromUtf8(request.path).section(u'/', -1);
        }
        return names;
    }
    QString path(const QString& name = {}) const { return m_folder.filePath("com.mirt.reader/" + name); }

private:
    struct Break {
        QByteArray method, end;
        int nth = 0;
        bool isDone = false;
    };

    TestSite::Answer answer(const TestSite::Request& request)
    {
        bool isBroken = false, isDone = false;
        decltype(m_onRequest) onRequest;
        {
            const QMutexLocker lock(&m_mutex);
            if (m_break.nth > 0 && request.method.startsWith(m_break.method) && request.path.endsWith(m_break.end)
                && --m_break.nth == 0)
                isDone = std::exchange(m_break, {{}, {}, -1}).isDone;
            isBroken = m_break.nth < 0;
            if (m_refused.contains(request.method) && request.path.endsWith(m_refusedEnd))
                return TestSite::Answer::error(403, "Forbidden");
            onRequest = m_onRequest;
        }
        if (const auto other = onRequest ? onRequest(request) : std::nullopt)
            return *other;
        if (isBroken && !isDone)
            return TestSite::Answer().with(TestSite::Ending::drop);
        const TestSite::Answer answer = m_isStrict ? answerStrictly(request) : pass(request);
        return isBroken ? answer.with(TestSite::Ending::drop) : answer;
    }

    TestSite::Answer answerStrictly(const TestSite::Request& request) const
    {
        const QString path = QString::fromUtf8(QByteArray::fromPercentEncoding(request.path)).section(u"/disk/"_qs, 1);
        const QFileInfo entry(m_folder.filePath(path.endsWith('/') ? path.chopped(1) : path));
        if (request.method == "PROPFIND" && entry.isFile() && path.endsWith('/'))
            return TestSite::Answer::error(404, "Not Found");
        if (request.method == "PROPFIND" && entry.isDir() && !path.isEmpty() && !path.endsWith('/'))
            return TestSite::Answer::redirect(request.path + '/', 301);
        TestSite::Answer answer = pass(request);
        if (request.method == "PROPFIND" && answer.status == 207)
            answer.body = withoutDots(answer.body, request.path);
        return answer;
    }

    static QByteArray withoutDots(QByteArray list, const QByteArray& folder)
    {
        const QByteArray begin = "<D:response><D:href>", end = "</D:response>";
        for (qsizetype from = list.indexOf(begin); from >= 0; from = list.indexOf(begin, from)) {
            const qsizetype name = from + begin.size();
            const QByteArray path = list.sliced(name, list.indexOf('<', name) - name);
            if (path != folder && QFileInfo(QDir::cleanPath(QString::fromUtf8(path))).fileName().startsWith('.'))
                list.remove(from, list.indexOf(end, from) + end.size() - from);
            else
                from = name;
        }
        return list;
    }

    TestSite::Answer pass(const TestSite::Request& request) const
    {
        QTcpSocket socket;
        socket.connectToHost(QHostAddress::LocalHost, m_port);
        // In this version the answer comes in one piece, and ends the connection.
        QByteArray text = request.method + ' ' + request.target + " HTTP/1.0\r\n";
        for (const auto& [name, value] : request.headers.asKeyValueRange()) {
            if (name != "expect")
                text += name + ": " + value + "\r\n";
        }
        socket.write(text + "\r\n" + request.body);
        while (socket.state() != QAbstractSocket::UnconnectedState)
            socket.waitForReadyRead(10'000);
        const QByteArray received = socket.readAll();
        const qsizetype end = received.indexOf("\r\n\r\n");
        TestSite::Answer answer(received.mid(end + 4));
        answer.headers.clear();
        const auto lines = received.left(end).split('\n');
        answer.status = lines.first().split(' ').value(1).toInt();
        for (const QByteArray& line : lines.mid(1)) {
            if (!line.toLower().startsWith("content-length") && !line.toLower().startsWith("connection"))
                answer.headers.emplaceBack(line.left(line.indexOf(':')), line.mid(line.indexOf(':') + 1).trimmed());
        }
        return answer;
    }

    QTemporaryDir m_folder;
    QProcess m_server;
    quint16 m_port = 0;
    bool m_isStrict;
    QMutex m_mutex;
    Break m_break;
    QByteArrayList m_refused;
    QByteArray m_refusedEnd;
    std::function<std::optional<TestSite::Answer>(const TestSite::Request&)> m_onRequest;
    TestSite m_front;
};

}
