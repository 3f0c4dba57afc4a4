/*
 * Speaks HTTP/1 on one socket as a chain of states that the socket's signals drive: head, asking,
 * body, waiting, sending, and back to head while the connection stays open. The page's files skip
 * from head to sending. The listener is asked by admit() and hand(), and its answers arrive later
 * in admit(bool) and answer(), which drop them in any other state. Only one request is worked on
 * at a time; the bytes of the next one stay in the socket until endAnswer(). m_patience closes a
 * connection that stands still, but rests while the user or a handler is being waited for.
 */
#include "server/server_connection.h"

#include "server/server_listener.h"
#include "server/socket_owner.h"

#include <QCryptographicHash>
#include <QUrl>

#include <unistd.h>

namespace reader {

using namespace std::chrono_literals;

namespace {

// Must stay below kBlock, the size of the socket's read buffer: otherwise peek() could never
// return this much, and a head that is too long would wait instead of getting its 431.
constexpr qint64 kLargestHead = 32 << 10;
// Forms with files go to the disk, and may be larger.
constexpr qint64 kLargestBody = 64 << 20;
constexpr qint64 kBlock = 256 << 10;
// Shorter answers aren't worth the work.
constexpr qint64 kCompressed = 64 << 10;

QByteArray reasonOf(int status)
{
    switch (status) {
    case 200:
        return "OK";
    case 206:
        return "Partial Content";
    case 304:
        return "Not Modified";
    case 403:
        return "Forbidden";
    case 404:
        return "Not Found";
    case 405:
        return "Method Not Allowed";
    case 411:
        return "Length Required";
    case 413:
        return "Content Too Large";
    case 416:
        return "Range Not Satisfiable";
    case 431:
        return "Request Header Fields Too Large";
    case 500:
        return "Internal Server Error";
    default:
        return "Bad Request";
    }
}

// Any other name may belong to a web site that has it lead here, to get at the library with the user's own browser. In the
// network anybody can answer to names that end in ".local".
bool isOwnName(const QByteArray& host, const QHostAddress& own)
{
    const QUrl url = QUrl(u"http://"_qs + QString::fromLatin1(host), QUrl::StrictMode);
    // The header must be a host and nothing more: "localhost/x" parses, but its authority is only
    // "localhost".
    if (!url.isValid() || url.authority() != QString::fromLatin1(host).toLower())
        return false;
    const QString name = url.host();
    // An address must be the one at which this connection came in.
    if (const QHostAddress address(name); !address.isNull())
        return address == own;
    const QString computer = QSysInfo::machineHostName().toLower();
    // A computer called "desk.lan" also answers to "desk.local".
    return name == u"localhost" || name == computer || name == computer.section(u'.', 0, 0) + u".local"_qs;
}

// Browsers keep a file and ask whether it has changed.
QByteArray tagOf(QFile& file)
{
    QCryptographicHash hash(QCryptographicHash::Sha1);
    hash.addData(&file);
    // Hashing has read to the end, and sending starts at the current position.
    file.seek(0);
    return '"' + hash.result().toHex() + '"';
}

bool mayCompress(const ServerRequest& request) { return request.headers["accept-encoding"].contains("deflate"); }

}

ServerConnection::ServerConnection(ServerListener& listener, QTcpSocket* socket)
    : QObject(&listener)
    , m_listener(listener)
    , m_socket(socket)
    , m_device(socket->peerAddress())
{
    m_socket->setParent(this);
    // What isn't read yet stays with the sender.
    m_socket->setReadBufferSize(kBlock);
    connect(m_socket, &QTcpSocket::readyRead, this, &ServerConnection::read);
    connect(m_socket, &QTcpSocket::bytesWritten, this, &ServerConnection::writeFile);
    connect(m_socket, &QTcpSocket::disconnected, this, &QObject::deleteLater);
    m_patience.setSingleShot(true);
    m_patience.callOnTimeout(this, &ServerConnection::close);
    m_patience.start(60s);
    // What arrived before the signal was connected isn't reported again.
    read();
}

void ServerConnection::close()
{
    m_socket->abort();
    // A socket that is already disconnected sends no signal, so this can't be left to it. A second
    // deleteLater() does no harm.
    deleteLater();
}

void ServerConnection::read()
{
    if (m_state == State::head)
        readHead();
    else if (m_state == State::body)
        readBody();
}

void ServerConnection::readHead()
{
    // The head is only looked at: the log's connection reads it again.
    const QByteArray head = m_socket->peek(kLargestHead);
    const qsizetype end = head.indexOf("\r\n\r\n");
    // Nothing was taken out, so the next call sees the head from its start again. Only 32768 bytes
    // without an empty line are refused.
    if (end < 0) {
        if (head.size() == kLargestHead)
            refuse(431);
        return;
    }
    const QByteArrayList lines = head.first(end).split('\n');
    const QByteArrayList words = lines.first().trimmed().split(' ');
    m_request = {};
    // value() gives an empty text for a word that isn't there, so a short first line ends as a 400
    // below.
    m_request.method = words.value(0);
    m_request.path = words.value(1).split('?').first();
    for (qsizetype i = 1; i < lines.size(); ++i) {
        const qsizetype colon = lines[i].indexOf(':');
        const QByteArray name = lines[i].first(std::max<qsizetype>(colon, 0)).toLower();
        // Two content-length lines of 5 become "5, 5", which fault() refuses because it is no
        // number.
        QByteArray& value = m_request.headers[name];
        // Of a header that comes twice no value holds.
        value += (value.isEmpty() ? "" : ", ") + lines[i].sliced(colon + 1).trimmed();
    }
    const bool isWhole = words.size() == 3 && words[2].startsWith("HTTP/1.") && m_request.path.startsWith('/');
    if (const int status = isWhole ? fault() : 400)
        return refuse(status);

    m_staysOpen = words[2] != "HTTP/1.0" && m_request.headers["connection"].toLower() != "close";
    // fault() has checked the number; without the header it is 0.
    m_missing = m_request.headers["content-length"].toLongLong();
    const bool isUpgrade = m_request.headers["upgrade"].toLower() == "websocket";
    if (!isUpgrade)
        m_socket->skip(end + 4);
    // The page itself is sent to everybody, without asking. A body would be taken for the next
    // head, so it is refused, which also closes the connection.
    if (!isUpgrade && !m_request.path.startsWith("/api/")) {
        if (m_missing > 0)
            return refuse(405);
        return send(m_listener.fileOf(m_request));
    }
    m_state = State::asking;
    // The user may take longer than the 60 seconds.
    m_patience.stop();
    if (!m_owner)
        m_owner = ownerOf({m_device, m_socket->peerPort()}, {m_socket->localAddress(), m_socket->localPort()});
    // This computer has other accounts, too.
    const bool isOwn = m_owner == geteuid();
    // Connections from this computer are decided at once: the account that runs this program gets
    // in, another one doesn't, nor does one whose owner isn't found. For the rest the listener
    // asks, but an upgrade only gets in on an answer that was already given.
    if (m_device == m_socket->localAddress() || (m_owner && !isOwn))
        admit(isOwn);
    else
        m_listener.admit(this, !isUpgrade);
}

int ServerConnection::fault() const
{
    const QByteArray host = m_request.headers["host"];
    if (!isOwnName(host, m_socket->localAddress()))
        return 403;
    // Another site's page asks, through the browser of somebody who has it open.
    if (m_request.headers.contains("origin") && m_request.headers["origin"].toLower() != "http://" + host.toLower())
        return 403;
    // Such a page's pictures, scripts and redirects come without an origin, and so do sounds.
    const auto told = [this](const char* name, const QByteArrayList& usual) {
        // A header that is missing counts as usual, since not every client sends these.
        return !m_request.headers.contains(name) || usual.contains(m_request.headers[name].toLower());
    };
    // A picture in another site's page comes as "cross-site" and "image" and gets a 403 under
    // /api/; the page's own fetch comes as "same-origin" and "empty".
    const bool isOwn = told("sec-fetch-site", {"same-origin", "none"}) && told("sec-fetch-dest", {"empty", "document"});
    if (!isOwn && m_request.path.startsWith("/api/"))
        return 403;
    // Such a body has no length in front, and readBody() counts down from one.
    if (m_request.headers.contains("transfer-encoding"))
        return 411;
    const QByteArray length = m_request.headers.value("content-length", "0");
    bool isNumber = false;
    const qint64 size = length.toLongLong(&isNumber);
    // A number too large for 64 bits also ends here.
    if (!isNumber || size < 0)
        return 400;
    return size > kLargestBody && !m_request.isForm() ? 413 : 0;
}

void ServerConnection::admit(bool isIn)
{
    if (m_state != State::asking)
        return;
    m_isIn = isIn;
    m_patience.start();
    if (!isIn)
        return refuse(403);
    if (m_request.headers["upgrade"].toLower() == "websocket") {
        m_state = State::closed;
        // From here on the socket is the log's, and its signals must not reach this object, which
        // is about to go.
        m_socket->disconnect(this);
        m_listener.follow(m_socket);
        return deleteLater();
    }
    beginBody();
}

void ServerConnection::beginBody()
{
    if (m_request.isForm()) {
        m_request.form = std::make_shared<QTemporaryFile>(m_listener.uploads());
        // If the file can't be opened, the body is still read, but only to be dropped.
        m_request.isCut = !m_request.form->open();
    }
    // Clients that ask this hold the body back until now, so a device that is refused never has to
    // send it.
    if (m_request.headers["expect"].toLower() == "100-continue")
        m_socket->write("HTTP/1.1 100 Continue\r\n\r\n");
    m_state = State::body;
    // The body may already be here, or be empty; no signal would come then.
    readBody();
}

void ServerConnection::readBody()
{
    while (m_missing > 0 && m_socket->bytesAvailable() > 0) {
        // Never reads beyond this body: with 10 bytes missing and 50 there, 40 stay for the next
        // head.
        const QByteArray block = m_socket->read(std::min(m_missing, kBlock));
        m_missing -= block.size();
        // A browser hears no answer before it has sent all, so what doesn't fit on the disk is read, too.
        if (!m_request.form)
            m_request.body += block;
        else if (!m_request.isCut)
            m_request.isCut = m_request.form->write(block) != block.size();
    }
    // Starts anew with each arrival, so a slow upload may take longer than a minute altogether.
    m_patience.start();
    if (m_missing > 0)
        return;
    // Writing may only have filled the buffer; a full disk can show as late as this.
    if (m_request.form)
        m_request.isCut |= !m_request.form->flush();
    // Set before the request is handed over, because answer() takes a reply in this state only.
    m_state = State::waiting;
    m_patience.stop();
    m_listener.hand(this, m_request);
    // The form's files go as soon as they are taken over.
    m_request.form.reset();
    // Method and headers are kept: send() still looks at the range, the tag, the encodings and
    // HEAD.
    m_request.body.clear();
}

void ServerConnection::refuse(int status)
{
    // Part of the body may be unread, and would be read as the next request.
    m_staysOpen = false;
    ServerReply reply;
    reply.status = status;
    reply.contentType = "text/plain";
    reply.body = reasonOf(status);
    send(reply);
}

void ServerConnection::answer(const ServerReply& reply)
{
    if (m_state == State::waiting)
        send(reply);
}

void ServerConnection::send(const ServerReply& reply)
{
    int status = reply.status;
    QByteArray body = reply.body;
    QByteArray headers;
    m_unsent = 0;
    if (!reply.file.isEmpty()) {
        m_file.close();
        m_file.setFileName(reply.file);
        if (!m_file.open(QIODevice::ReadOnly))
            return refuse(404);
        m_unsent = m_file.size();
        const QByteArray tag = tagOf(m_file);
        headers += "ETag: " + tag + "\r\n";
        if (m_request.headers["if-none-match"] == tag) {
            status = 304;
            m_unsent = 0;
        } else if (const auto range = FileRange::of(m_request.headers["range"], m_file.size())) {
            // For "bytes=100-199" of a 1000-byte file the status is 206, 100 bytes are left to
            // send and reading starts at 100. A range outside the file sends none.
            status = range->isOutside ? 416 : 206;
            headers += "Content-Range: " + range->contentRange(m_file.size()) + "\r\n";
            m_unsent = range->isOutside ? 0 : range->length();
            m_file.seek(range->first);
        }
    } else if (body.size() > kCompressed && mayCompress(m_request)) {
        // Without the length that Qt puts in front.
        body = qCompress(body, 1).sliced(4);
        headers += "Content-Encoding: deflate\r\n";
    }
    m_socket->write("HTTP/1.1 " + QByteArray::number(status) + ' ' + reasonOf(status) + "\r\nContent-Type: " + reply.contentType
        + "\r\nContent-Length: " + QByteArray::number(body.size() + m_unsent) + "\r\n" + headers
        + "Cache-Control: no-cache\r\nX-Content-Type-Options: nosniff\r\nX-Frame-Options: DENY\r\nReferrer-Policy: "
          "no-referrer\r\n"
          "Cross-Origin-Resource-Policy: same-origin\r\nConnection: "
        + (m_staysOpen ? "keep-alive" : "close") + "\r\n\r\n");
    // HEAD gets the same headers, with the length that GET would have, but no content.
    if (m_request.method == "HEAD")
        m_unsent = 0;
    else
        m_socket->write(body);
    m_state = State::sending;
    writeFile();
}

void ServerConnection::writeFile()
{
    if (m_state != State::sending)
        return;
    m_patience.start();
    // Keeps less than two blocks in the socket, so that a large file isn't held in memory. Each
    // bytesWritten signal brings the next blocks.
    while (m_unsent > 0 && m_socket->bytesToWrite() < kBlock) {
        const QByteArray block = m_file.read(std::min(m_unsent, kBlock));
        // The length was announced: only the end of the connection tells that the rest is missing.
        if (block.isEmpty())
            return close();
        m_unsent -= block.size();
        m_socket->write(block);
    }
    // Slow devices take their time for the last bytes, too.
    if (m_unsent == 0 && m_socket->bytesToWrite() == 0)
        endAnswer();
}

void ServerConnection::endAnswer()
{
    m_file.close();
    // The patience that writeFile() has started runs on, so a connection without a next request is
    // closed after 60 seconds.
    m_state = m_staysOpen ? State::head : State::closed;
    if (!m_staysOpen)
        return m_socket->disconnectFromHost();
    // The next request may have come during the answer, and its signal is past. Queued, so that
    // many requests in a row don't nest their calls.
    if (m_socket->bytesAvailable() > 0)
        QMetaObject::invokeMethod(this, &ServerConnection::read, Qt::QueuedConnection);
}

}
