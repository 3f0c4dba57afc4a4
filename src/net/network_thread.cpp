/*
 * Runs all transfers on one thread with libcurl's multi interface. Other threads only put
 * transfers into two queues under the mutex and wake the loop; `run` takes them over, lets libcurl
 * work, collects what has ended, ends what is overdue and sleeps until the next deadline. Each
 * transfer has an `Active`, whose callbacks note progress, check the server and store headers and
 * body. However it ends while the loop runs, `finish` removes the `Active` and calls `done` once,
 * on this thread. While the thread lives, only it touches `m_active`.
 */
#include "net/network_thread.h"

#include "base/file_name.h"
#include "net/content_decoder.h"
#include "net/hosts.h"
#include "net/own_ports.h"
#include "net/wire_url.h"
#include "settings/trans.h"

#include <QFile>
#include <QUrl>

#include <algorithm>
#include <atomic>

#include <fcntl.h>

namespace reader {

namespace {

using Clock = Transfer::Clock;

// Without a length from the server, a body grows as it comes; a length from the server isn't believed beyond this.
constexpr qint64 kReserve = 64 << 20;

// Counts all header lines of a transfer together, those of interim answers and those behind the
// body included.
constexpr qint64 kMostHeaders = 1 << 20;

// The disk is nudged whenever the body passes a multiple of this: growing from 15 to 17 MiB
// changes the quotient from 0 to 1.
constexpr qint64 kWrittenAtOnce = 16 << 20;
// How much is read of the page that a server sends in place of a file.
constexpr qint64 kErrorPage = 64 << 10;

// For failures that `takeFinished` can't explain by its own flags; it deals with timeouts and
// refusals before it asks here.
HttpErrorKind kindOf(CURLcode code)
{
    switch (code) {
    case CURLE_PEER_FAILED_VERIFICATION:
    case CURLE_SSL_ISSUER_ERROR:
    case CURLE_SSL_CACERT_BADFILE:
    case CURLE_SSL_CERTPROBLEM:
    case CURLE_SSL_INVALIDCERTSTATUS:
    case CURLE_SSL_PINNEDPUBKEYNOTMATCH:
        return HttpErrorKind::badCertificate;
    case CURLE_COULDNT_RESOLVE_PROXY:
    case CURLE_COULDNT_RESOLVE_HOST:
    case CURLE_COULDNT_CONNECT:
    case CURLE_SSL_CONNECT_ERROR:
    case CURLE_PARTIAL_FILE:
    case CURLE_GOT_NOTHING:
    case CURLE_SEND_ERROR:
    case CURLE_RECV_ERROR:
    case CURLE_HTTP2:
    case CURLE_HTTP2_STREAM:
        return HttpErrorKind::connectionError;
    default:
        return HttpErrorKind::unknown;
    }
}

// A line break would let a value add headers of its own.
QByteArray headerLine(const std::pair<QString, QString>& header)
{
    const QByteArray name = header.first.trimmed().toUtf8();
    // A value of nothing but blanks counts as empty, and so gets the form with the semicolon
    // below.
    const QByteArray value = header.second.simplified().isEmpty()
        ? QByteArray()
        : header.second.trimmed().replace(u'\r', u' ').replace(u'\n', u' ').remove(u'\0').toUtf8();
    // Such a name would be read as something else, so the header is left out. Without the cast,
    // bytes above 127 would be negative where `char` is signed, and would pass for control
    // characters.
    if (name.isEmpty() || std::any_of(name.begin(), name.end(), [](char c) { return uchar(c) <= ' ' || c == ':' || c == ';'; }))
        return {};
    // A semicolon is how an empty header is written here.
    return value.isEmpty() ? name + ';' : name + ": " + value;
}

}

// The state of one transfer on the network thread. libcurl keeps pointers to it and to its
// buffers, so it must stay at one address; `m_active` therefore holds it by pointer.
struct NetworkThread::Active {
    std::shared_ptr<Transfer> transfer;
    CURL* handle = curl_easy_init();
    curl_slist* headers = nullptr;
    char errorText[CURL_ERROR_SIZE] = {};

    HttpResponse response;
    std::unique_ptr<ContentDecoder> decoder;
    Clock::time_point started = Clock::now();
    Clock::time_point lastProgress = started;
    // Both as libcurl last reported them. A change is what counts as progress.
    curl_off_t sent = 0;
    curl_off_t received = 0;
    bool connected = false;
    bool tooLarge = false;
    // The rest of the body isn't wanted.
    bool leftBody = false;
    // Where it goes, for requests that want it there.
    QFile file;
    // Bytes after unpacking, which is also what `maxBody` and the progress reports count.
    qint64 bodySize = 0;
    qint64 headerSize = 0;
    // Why the request isn't sent; none when it is.
    std::optional<HttpError> refusal;

    // What is sent in place of a body.
    QFile upload;
    qint64 uploadSize = 0;

    // What the interface thread hasn't been told yet; one message at a time is under way.
    struct Progress {
        // Written on the network thread and read on the interface thread, hence atomic. Shared,
        // because a posted message may outlive the `Active`.
        std::atomic<qint64> done = 0;
        std::atomic<qint64> expected = -1;
        std::atomic<bool> posted = false;
    };
    std::shared_ptr<Progress> progress = std::make_shared<Progress>();
    std::shared_ptr<Progress> sending = std::make_shared<Progress>();

    explicit Active(std::shared_ptr<Transfer> transfer) : transfer(std::move(transfer)) { prepare(); }
    ~Active()
    {
        // The handle goes first: libcurl doesn't copy the header list and may use it for as long
        // as the handle exists.
        curl_easy_cleanup(handle);
        curl_slist_free_all(headers);
    }

    void prepare();
    std::optional<HttpError> refusalOf(const QString& peer, const QString& own, int port);
    void addHeader(const QByteArray& line) { headers = curl_slist_append(headers, line.constData()); }
    bool readHeader(QByteArray line);
    bool unpackBody(const char* data, size_t size);
    bool readBody(const char* data, size_t size);
    bool openFile();
    void prepareUpload();
    static void report(const std::shared_ptr<Progress>& progress, const std::function<void(qint64, qint64)>& listener);

    std::optional<HttpError> overdue(Clock::time_point now) const;
    Clock::time_point nextDeadline() const;
};

void NetworkThread::Active::prepare()
{
    // libcurl copies the strings set here, so temporaries will do for address, user and password.
    // It doesn't copy the body: `request` must stay unchanged and alive until the handle is gone,
    // which `transfer` sees to.
    const HttpRequest& request = transfer->request;
    const auto set = [this](CURLoption option, auto value) { curl_easy_setopt(handle, option, value); };

    set(CURLOPT_PRIVATE, this);
    set(CURLOPT_ERRORBUFFER, errorText);
    set(CURLOPT_NOSIGNAL, 1L);
    set(CURLOPT_PROTOCOLS_STR, "http,https");
    if (!request.bodyPath.isEmpty())
        set(CURLOPT_BUFFERSIZE, 512L << 10);
    // A name server that doesn't answer would otherwise hold this thread when its request ends.
    set(CURLOPT_QUICK_EXIT, 1L);
    set(CURLOPT_URL, wireUrl(request.url).constData());
    set(CURLOPT_PATH_AS_IS, 1L);
    // So that of a host's several addresses each gets its share; `overdue` ends the rest.
    set(CURLOPT_CONNECTTIMEOUT_MS, long(request.connectTimeout.count()));

    // A GET without a body needs no option. A file takes precedence over `body`, and HEAD sends
    // neither. The size is set before the body, so that zero bytes in it don't cut it short.
    const QByteArray method = request.method.toUpper().toLatin1();
    if (method == "HEAD") {
        set(CURLOPT_NOBODY, 1L);
    } else if (!request.uploadPath.isEmpty()) {
        prepareUpload();
        set(CURLOPT_CUSTOMREQUEST, method.constData());
    } else if (method != "GET" || !request.body.isEmpty()) {
        set(CURLOPT_POSTFIELDSIZE_LARGE, curl_off_t(request.body.size()));
        set(CURLOPT_POSTFIELDS, request.body.constData());
        set(CURLOPT_CUSTOMREQUEST, method.constData());
    }

    if (request.login) {
        set(CURLOPT_HTTPAUTH, long(request.login->digest ? CURLAUTH_DIGEST : CURLAUTH_BASIC));
        set(CURLOPT_USERNAME, request.login->user.toUtf8().constData());
        set(CURLOPT_PASSWORD, request.login->password.toUtf8().constData());
    }

    // A header with nothing behind its colon tells libcurl to leave out its own. Without that, a
    // body would be labelled as a form. The encodings are asked for in a plain header, so that
    // libcurl leaves the unpacking to `ContentDecoder`.
    bool hasType = false;
    bool hasEncoding = false;
    for (const auto& header : request.headers) {
        const QByteArray line = headerLine(header);
        if (!line.isEmpty())
            addHeader(line);
        hasType |= header.first.compare(QLatin1StringView("content-type"), Qt::CaseInsensitive) == 0;
        hasEncoding |= header.first.compare(QLatin1StringView("accept-encoding"), Qt::CaseInsensitive) == 0;
    }
    if (!hasType)
        addHeader("Content-Type:");
    // A file comes as it is, so that its size is known.
    if (!hasEncoding)
        addHeader(QByteArray("Accept-Encoding: ") + (request.bodyPath.isEmpty() ? ContentDecoder::accepted : "identity"));
    // Otherwise libcurl may hold back a larger body until the server has agreed to it.
    addHeader("Expect:");
    set(CURLOPT_HTTPHEADER, headers);

    set(CURLOPT_HEADERDATA, this);
    set(
        CURLOPT_HEADERFUNCTION, +[](char* data, size_t, size_t size, void* self) -> size_t {
            // Any count other than `size` makes libcurl end the transfer with CURLE_WRITE_ERROR.
            // The flags set meanwhile tell `takeFinished` why.
            return static_cast<Active*>(self)->readHeader(QByteArray(data, qsizetype(size))) ? size : 0;
        });
    set(CURLOPT_WRITEDATA, this);
    set(
        CURLOPT_WRITEFUNCTION, +[](char* data, size_t, size_t size, void* self) -> size_t {
            return static_cast<Active*>(self)->unpackBody(data, size) ? size : 0;
        });
    set(CURLOPT_NOPROGRESS, 0L);
    set(CURLOPT_XFERINFODATA, this);
    set(
        CURLOPT_XFERINFOFUNCTION, +[](void* data, curl_off_t, curl_off_t received, curl_off_t, curl_off_t sent) {
            auto* self = static_cast<Active*>(data);
            // libcurl calls this even when nothing moves. Only a changed count may push the stall
            // timeout back, or it would never expire.
            if (received != self->received || sent != self->sent)
                self->lastProgress = Clock::now();
            self->received = received;
            if (sent != std::exchange(self->sent, sent) && self->transfer->request.onSendProgress) {
                self->sending->done = sent;
                report(self->sending, self->transfer->request.onSendProgress);
            }
            return 0;
        });
    set(CURLOPT_PREREQDATA, this);
    set(
        CURLOPT_PREREQFUNCTION, +[](void* data, char* peer, char* own, int port, int) {
            // Called when the connection stands but nothing of the request has been sent, so a
            // refused server sees neither headers nor body. From here on the stall timeout applies
            // in place of the connect timeout.
            auto* self = static_cast<Active*>(data);
            self->connected = true;
            self->lastProgress = Clock::now();
            self->refusal = self->refusalOf(QString::fromLatin1(peer), QString::fromLatin1(own), port);
            return self->refusal ? CURL_PREREQFUNC_ABORT : CURL_PREREQFUNC_OK;
        });
}

void NetworkThread::Active::prepareUpload()
{
    upload.setFileName(transfer->request.uploadPath);
    // A failure to open isn't reported here; `open` finds it in `upload.error()` before anything
    // is sent.
    if (upload.open(QIODevice::ReadOnly | QIODevice::Unbuffered))
        uploadSize = upload.size();
    sending->expected = uploadSize;
    curl_easy_setopt(handle, CURLOPT_UPLOAD, 1L);
    curl_easy_setopt(handle, CURLOPT_UPLOAD_BUFFERSIZE, 512L << 10);
    curl_easy_setopt(handle, CURLOPT_INFILESIZE_LARGE, curl_off_t(uploadSize));
    curl_easy_setopt(handle, CURLOPT_READDATA, this);
    curl_easy_setopt(
        handle, CURLOPT_READFUNCTION, +[](char* buffer, size_t, size_t size, void* self) -> size_t {
            auto& file = static_cast<Active*>(self)->upload;
            // The size was fixed at the start, since the server has been told it. If the file
            // grows meanwhile, the rest stays out: at position 900 of 1000 at most 100 bytes are
            // read, and the next call returns 0, the end.
            const qint64 left = static_cast<Active*>(self)->uploadSize - file.pos();
            const qint64 read = file.read(buffer, std::min(qint64(size), left));
            // A file that became shorter can't be sent whole.
            return read < 0 || (read == 0 && left > 0) ? size_t(CURL_READFUNC_ABORT) : size_t(read);
        });
    // A server may close a connection just when it is used again, or want the password first.
    curl_easy_setopt(handle, CURLOPT_SEEKDATA, this);
    // The last argument can be ignored, as libcurl gives offsets from the start of the file.
    curl_easy_setopt(
        handle, CURLOPT_SEEKFUNCTION, +[](void* self, curl_off_t offset, int) -> int {
            return static_cast<Active*>(self)->upload.seek(offset) ? CURL_SEEKFUNC_OK : CURL_SEEKFUNC_FAIL;
        });
}

// Asked once the connection stands, and so whatever the name, and whoever has redirected to it.
std::optional<HttpError> NetworkThread::Active::refusalOf(const QString& peer, const QString& own, int port)
{
    // Behind a proxy only the address can tell. The library reads some in which others find no host, "http:///127.0.0.1/" for
    // one.
    const bool isProxy = hosts::isProxy(peer, port);
    const QUrl url = QUrl::fromEncoded(wireUrl(transfer->request.url));
    const QString host = url.host();
    // On a direct connection both the port and the peer must be ours. Behind a proxy the peer is
    // the proxy, so one of our port numbers in the address is enough to refuse, whatever the host,
    // and so is an address without a host.
    const bool isOwnServer
        = isProxy ? host.isEmpty() || ownPorts::has(url.port()) : ownPorts::has(port) && hosts::isThisComputer(peer, own);
    if (isOwnServer)
        return HttpError(HttpErrorKind::unknown, QStringLiteral("the address is this program's own"));
    // Noted even when there is no rule to ask, as `http::send` needs it to judge the next
    // redirect.
    response.isLocal = isProxy ? hosts::isLocalHost(host) : hosts::isLocal(peer, own);
    const auto& mayBeLocal = transfer->request.mayBeLocal;
    const int usual = url.scheme() == u"https" ? 443 : 80;
    // A server outside passes, and so does any when there is no rule. With a rule, a local server
    // needs a readable host and the rule's consent. The port is the scheme's usual one when the
    // address names none.
    if (!response.isLocal || !mayBeLocal || (!host.isEmpty() && mayBeLocal({host, url.port(usual), isProxy ? host : peer})))
        return {};
    return HttpError(HttpErrorKind::localNetwork, Trans::tr(QStringLiteral("dio_localNetwork")));
}

// Gets one line at a time, the status line and the blank one at the end included. False ends the
// transfer.
bool NetworkThread::Active::readHeader(QByteArray line)
{
    lastProgress = Clock::now();
    // The library limits those before a body, but not those behind it.
    headerSize += line.size();
    tooLarge = headerSize > kMostHeaders;
    if (tooLarge)
        return false;
    line = line.trimmed();
    if (line.startsWith("HTTP/")) {
        // Interim answers come first; only the last one counts.
        response.headers.clear();
        decoder = nullptr;
        // In "HTTP/1.1 404 Not Found" the code begins at 9, and the text is what follows from 12.
        // HTTP/2 sends no text, which leaves the message empty.
        const qsizetype code = line.indexOf(' ') + 1;
        response.status = line.mid(code, 3).toInt();
        response.statusMessage = QString::fromUtf8(line.mid(code + 3).trimmed());
        return true;
    }
    const qsizetype colon = line.indexOf(':');
    // Addresses may come in any charset: their bytes go back to the server as they came.
    if (colon > 0 && line.first(colon).compare("location", Qt::CaseInsensitive) == 0) {
        // The percent sign is among the characters kept, so that escapes already there aren't
        // escaped twice: a byte E9 becomes "%E9", an existing "%20" stays. The part up to the
        // colon is unchanged, so `colon` still holds below.
        const bool ascii = std::all_of(line.begin(), line.end(), [](uchar byte) { return byte < 0x80; });
        if (!ascii)
            line = line.first(colon + 1) + line.sliced(colon + 1).trimmed().toPercentEncoding("!#$%&'()*+,/:;=?@[]");
    }
    // Some servers name a charset here. Browsers read the page as it comes.
    if (colon > 0 && line.first(colon).compare("content-encoding", Qt::CaseInsensitive) == 0)
        decoder = ContentDecoder::of(line.sliced(colon + 1));
    // One may name a file, in the charset of its country.
    if (colon > 0)
        response.headers.emplace_back(QString::fromUtf8(line.first(colon)), fileNameOf(line.sliced(colon + 1).trimmed()));
    return true;
}

// `readBody` sees only unpacked bytes, so a small packed answer can't grow past `maxBody`. One
// packed piece may lead to several calls.
bool NetworkThread::Active::unpackBody(const char* data, size_t size)
{
    return decoder ? decoder->decode(data, size, [this](const char* part, size_t length) { return readBody(part, length); })
                   : readBody(data, size);
}

bool NetworkThread::Active::readBody(const char* data, size_t size)
{
    lastProgress = Clock::now();
    const bool toFile = !transfer->request.bodyPath.isEmpty();
    // The page of a failed answer goes to memory, even for a request with a file, so that the
    // caller can read what the server said and no file is made of it.
    const bool isErrorPage = toFile && !response.isSuccess();
    // `bodySize` doesn't include this piece yet. An error page is therefore cut at the first piece
    // that arrives after more than 64 KiB are kept.
    leftBody = transfer->request.onlyStart || (isErrorPage && bodySize > kErrorPage);
    if (transfer->request.onlyStart)
        response.body.append(data, qsizetype(size));
    if (leftBody)
        return false;
    const qint64 limit = transfer->request.maxBody;
    // With a limit of 100 and 90 bytes kept, a piece of 20 is refused whole. A body left on
    // purpose has returned above and never counts as too large.
    tooLarge = limit > 0 && bodySize + qint64(size) > limit;
    if (tooLarge)
        return false;
    // The length counts packed bytes and `done` unpacked ones, so for a packed body the expected
    // size stays at -1, unknown.
    if (bodySize == 0) {
        curl_off_t expected = -1;
        curl_easy_getinfo(handle, CURLINFO_CONTENT_LENGTH_DOWNLOAD_T, &expected);
        if (response.header(QStringLiteral("content-encoding")).isEmpty())
            progress->expected = expected;
        if (expected > 0 && !toFile)
            response.body.reserve(std::min<qint64>(expected, kReserve));
    }
    // The file is unbuffered, so a full disk shows at the write itself; `takeFinished` then finds
    // the error in `file`.
    if (!toFile || isErrorPage)
        response.body.append(data, qsizetype(size));
    else if (!openFile() || file.write(data, qint64(size)) != qint64(size))
        return false;
    // Goes on to the disk meanwhile, so that nobody waits for all of it in the end.
    if (file.isOpen() && bodySize / kWrittenAtOnce != (bodySize + qint64(size)) / kWrittenAtOnce)
        sync_file_range(file.handle(), 0, 0, SYNC_FILE_RANGE_WRITE);
    bodySize += qint64(size);
    progress->done = bodySize;
    report(progress, transfer->request.onProgress);
    return true;
}

// Opened with the first bytes of a successful answer, or at the end if there were none. Whatever
// an earlier attempt left under the name is cut off.
bool NetworkThread::Active::openFile()
{
    if (file.isOpen())
        return true;
    file.setFileName(transfer->request.bodyPath);
    return file.open(QIODevice::WriteOnly | QIODevice::Truncate | QIODevice::Unbuffered);
}

// While a message is under way, new counts only replace the old ones, so a fast transfer doesn't
// flood the interface thread.
void NetworkThread::Active::report(const std::shared_ptr<Progress>& progress, const std::function<void(qint64, qint64)>& listener)
{
    if (!listener || progress->posted.exchange(true))
        return;
    post([progress, listener] {
        // Cleared before the counts are read: a change after the reading then posts a message of
        // its own. The other way round, the last change could go unreported.
        progress->posted = false;
        listener(progress->done, progress->expected);
    });
}

std::optional<HttpError> NetworkThread::Active::overdue(Clock::time_point now) const
{
    // Comes first, so that the total time ends a request in whichever phase it is.
    if (transfer->deadline && now >= *transfer->deadline)
        return HttpError(connected ? HttpErrorKind::receiveTimeout : HttpErrorKind::connectionTimeout,
            QStringLiteral("the request took too long"));
    // Counts from the start of the transfer, so looking up the name and trying every address share
    // this one span.
    if (!connected && now >= started + transfer->request.connectTimeout)
        return HttpError(HttpErrorKind::connectionTimeout, QStringLiteral("no connection in time"));
    if (connected && now >= lastProgress + transfer->request.stallTimeout) {
        // With 400 of 1000 bytes sent, the server has stopped reading. Once all is sent, or if
        // there was nothing to send, it is the answer that is missing.
        const bool sending = sent < std::max<qint64>(transfer->request.body.size(), uploadSize);
        return HttpError(sending ? HttpErrorKind::sendTimeout : HttpErrorKind::receiveTimeout,
            sending ? QStringLiteral("the server stopped reading") : QStringLiteral("the server stopped answering"));
    }
    return {};
}

// Has to name the same moments as `overdue`: a later one would let a transfer run on past its
// time, an earlier one would wake the loop for nothing.
Clock::time_point NetworkThread::Active::nextDeadline() const
{
    const auto own = connected ? lastProgress + transfer->request.stallTimeout : started + transfer->request.connectTimeout;
    return transfer->deadline ? std::min(own, *transfer->deadline) : own;
}

// Built by whoever asks first; `exchange` sees to it that this happens on a pool thread.
NetworkThread& NetworkThread::shared()
{
    static NetworkThread thread;
    return thread;
}

NetworkThread::NetworkThread()
{
    curl_global_init(CURL_GLOBAL_DEFAULT);
    m_multi = curl_multi_init();
    // Started last, because `run` uses `m_multi` at once.
    m_thread = std::thread([this] { run(); });
}

NetworkThread::~NetworkThread()
{
    {
        const std::lock_guard lock(m_mutex);
        m_stopping = true;
    }
    curl_multi_wakeup(m_multi);
    // After this no other thread uses the handles. Each must leave the multi handle before it is
    // freed, and the multi handle goes last. `done` isn't called for transfers still open here.
    m_thread.join();
    for (const auto& active : m_active)
        curl_multi_remove_handle(m_multi, active->handle);
    m_active.clear();
    curl_multi_cleanup(m_multi);
}

void NetworkThread::begin(const std::shared_ptr<Transfer>& transfer)
{
    {
        const std::lock_guard lock(m_mutex);
        m_begun.push_back(transfer);
    }
    // Works before the loop has gone to sleep, too: the next poll then returns at once, so no
    // command waits for a deadline.
    curl_multi_wakeup(m_multi);
}

// May come after the transfer has ended; `takeCommands` then finds nothing, and `done` isn't
// called a second time.
void NetworkThread::cancel(const std::shared_ptr<Transfer>& transfer)
{
    {
        const std::lock_guard lock(m_mutex);
        m_cancelled.push_back(transfer);
    }
    curl_multi_wakeup(m_multi);
}

void NetworkThread::run()
{
    while (true) {
        {
            const std::lock_guard lock(m_mutex);
            if (m_stopping)
                return;
        }
        takeCommands();
        int running = 0;
        curl_multi_perform(m_multi, &running);
        // Before `endOverdue`, so that an answer that is complete isn't thrown away for being
        // late.
        takeFinished();
        endOverdue();
        curl_multi_poll(m_multi, nullptr, 0, waitingTime(), nullptr);
    }
}

void NetworkThread::takeCommands()
{
    std::vector<std::shared_ptr<Transfer>> begun;
    std::vector<std::shared_ptr<Transfer>> cancelled;
    {
        const std::lock_guard lock(m_mutex);
        // Swapped out, so that libcurl and `done` run without the lock. Opening comes before
        // cancelling, or a transfer begun and cancelled in the same round would run on.
        begun.swap(m_begun);
        cancelled.swap(m_cancelled);
    }
    for (const auto& transfer : begun)
        open(transfer);
    for (const auto& transfer : cancelled) {
        const auto found
            = std::find_if(m_active.begin(), m_active.end(), [&](const auto& active) { return active->transfer == transfer; });
        if (found != m_active.end())
            finish(**found, HttpError(HttpErrorKind::cancel, QStringLiteral("cancelled")));
    }
}

void NetworkThread::open(const std::shared_ptr<Transfer>& transfer)
{
    auto active = std::make_unique<Active>(transfer);
    curl_multi_add_handle(m_multi, active->handle);
    // Must be in the list before `finish` can end it. libcurl hasn't run the transfer yet, so
    // nothing has reached the server.
    m_active.push_back(std::move(active));
    // A file that can't be read must not replace what lies at the address with an empty one.
    if (const Active& opened = *m_active.back(); opened.upload.error() != QFile::NoError)
        finish(
            *m_active.back(), HttpError(HttpErrorKind::unknown, opened.upload.fileName() + ": " + opened.upload.errorString()));
}

void NetworkThread::takeFinished()
{
    int left = 0;
    while (const CURLMsg* message = curl_multi_info_read(m_multi, &left)) {
        if (message->msg != CURLMSG_DONE)
            continue;
        // Copied now, as the message is no longer valid once `finish` has removed the handle.
        const CURLcode code = message->data.result;
        Active* active = nullptr;
        curl_easy_getinfo(message->easy_handle, CURLINFO_PRIVATE, &active);
        // `readBody` refuses the rest of an unwanted body, which libcurl reports as a write error;
        // here that is a success.
        const bool isWhole = code == CURLE_OK || (code == CURLE_WRITE_ERROR && active->leftBody);
        // Without a body there is a file all the same: an empty one.
        const bool hasFile = active->transfer->request.bodyPath.isEmpty() || !active->response.isSuccess() || active->openFile();
        // The files' own errors come first, because libcurl knows them only as a failed callback.
        // Its own timeout can only be that of connecting, as `prepare` sets no other.
        if (active->file.error() != QFile::NoError || !hasFile) {
            finish(*active, HttpError(HttpErrorKind::unknown, active->file.errorString()));
        } else if (active->upload.error() != QFile::NoError) {
            finish(*active, HttpError(HttpErrorKind::unknown, active->upload.errorString()));
        } else if (isWhole) {
            finish(*active, {});
        } else if (code == CURLE_OPERATION_TIMEDOUT) {
            finish(*active, HttpError(HttpErrorKind::connectionTimeout, QStringLiteral("no connection in time")));
        } else if (active->tooLarge) {
            finish(*active, HttpError(HttpErrorKind::tooLarge, QStringLiteral("the answer is too large")));
        } else if (active->refusal) {
            finish(*active, *active->refusal);
        } else {
            // libcurl leaves the buffer empty when it has no details; its general text for the
            // code has to do then.
            const char* text = *active->errorText ? active->errorText : curl_easy_strerror(code);
            finish(*active, HttpError(kindOf(code), QString::fromUtf8(text)));
        }
    }
}

void NetworkThread::endOverdue()
{
    const auto now = Clock::now();
    // Collected first, because `finish` erases from `m_active` and would upset a loop over it. The
    // pointers stay good, as each entry is an object of its own.
    std::vector<std::pair<Active*, HttpError>> overdue;
    for (const auto& active : m_active) {
        if (auto error = active->overdue(now))
            overdue.emplace_back(active.get(), std::move(*error));
    }
    for (auto& [active, error] : overdue)
        finish(*active, std::move(error));
}

// Takes the error by value, since a refusal lives in the `Active` that is destroyed here.
void NetworkThread::finish(Active& active, std::optional<HttpError> error)
{
    curl_multi_remove_handle(m_multi, active.handle);
    active.response.finalUrl = QString::fromLatin1(wireUrl(active.transfer->request.url));
    active.response.duration = std::chrono::duration_cast<std::chrono::milliseconds>(Clock::now() - active.started);
    // Transfer and response are taken out before the erasure, after which `active` no longer
    // exists. The erasure also closes the body's file, so `done` comes last and whoever it wakes
    // finds the file complete.
    const auto transfer = active.transfer;
    auto response = std::move(active.response);
    std::erase_if(m_active, [&](const auto& entry) { return entry.get() == &active; });
    transfer->done(std::move(response), std::move(error));
}

int NetworkThread::waitingTime() const
{
    constexpr int kLongest = 60'000;
    if (m_active.empty())
        return kLongest;
    // The nearest deadline of all transfers decides.
    auto next = Clock::time_point::max();
    for (const auto& active : m_active)
        next = std::min(next, active->nextDeadline());
    // Rounded up: with 0.4 ms left, a wait of 0 would spin the loop until the deadline, while 1
    // wakes it just after. A deadline already past gives 0.
    const auto wait = std::chrono::ceil<std::chrono::milliseconds>(next - Clock::now()).count();
    return int(std::clamp<long long>(wait, 0, kLongest));
}

}
