/*
 * Loads a picture for QML through the picture cache and reports file, progress and failure. Each
 * load cancels the one before and takes a new token. A run keeps a copy of its token and checks it
 * after waiting, so an overtaken run changes nothing. Failed objects stay in a shared set until
 * they load again or are destroyed, and retry goes through that set.
 */
#include "ui/pictures/net_picture.h"

#include "books/cover_headers.h"
#include "ui/pictures/picture_cache.h"

#include <QDebug>
#include <QPointer>
#include <QSet>

namespace reader {

namespace {

// Plain pointers: the destructor has to take its own out.
QSet<NetPicture*>& failures()
{
    static QSet<NetPicture*> pictures;
    return pictures;
}

// The arguments are copies because a coroutine may outlive its caller's variables while it waits.
Task<HttpHeaders> headersOf(QVariantMap given, BookPtr book, QString url)
{
    HttpHeaders headers;
    for (auto header = given.cbegin(); header != given.cend(); ++header)
        headers.emplace_back(header.key(), header.value().toString());
    if (book) {
        for (const auto& [name, value] : co_await coverHeaders(book, url))
            headers.emplace_back(name, value);
    }
    co_return headers;
}

}

NetPicture::~NetPicture()
{
    failures().remove(this);
    m_cancel.cancel();
}

void NetPicture::retry()
{
    // Views may end some while others begin to load.
    const QList<QPointer<NetPicture>> pictures(failures().cbegin(), failures().cend());
    for (const QPointer<NetPicture>& picture : pictures) {
        if (picture)
            picture->load();
    }
}

void NetPicture::setUrl(const QString& url)
{
    if (url == m_url)
        return;
    m_url = url;
    emit urlChanged();
    // Before completion, the address is only kept: QML may not have set headers and book yet.
    if (m_complete)
        load();
}

void NetPicture::componentComplete()
{
    m_complete = true;
    load();
}

void NetPicture::load()
{
    failures().remove(this);
    m_cancel.cancel();
    // A cancelled token can't serve the next load, and the old run still needs its own to see that
    // it is over.
    m_cancel = CancelToken();
    m_file.clear();
    m_progress = -1;
    m_loading = !m_url.isEmpty();
    emit changed();
    emit progressChanged();
    if (!m_loading)
        return;
    // In a later turn, when the headers for the new address are there too.
    post([self = QPointer(this), cancel = m_cancel] {
        if (self && !cancel.isCancelled())
            start(run(self), QStringLiteral("loading a picture"));
    });
}

Task<> NetPicture::run(QPointer<NetPicture> self)
{
    const CancelToken cancel = self->m_cancel;
    const auto headers = [given = self->m_headers, book = self->m_book.value<BookPtr>(), url = self->m_url] {
        return headersOf(given, book, url);
    };
    const auto onProgress = [self, cancel](qint64 received, qint64 expected) {
        if (!self || cancel.isCancelled())
            return;
        // 50 of 200 bytes give 0.25. An unknown length, or more bytes than announced, gives -1.
        self->m_progress = expected > 0 && received <= expected ? double(received) / double(expected) : -1;
        emit self->progressChanged();
    };

    QString file;
    int status = 0;
    QString message;
    try {
        file = co_await PictureCache::fetch(self->m_url, headers, cancel, onProgress);
    } catch (const HttpError& error) {
        status = error.response.status;
        message = error.message();
    } catch (...) {
        message = currentErrorText();
    }
    if (!self || cancel.isCancelled())
        co_return;
    self->m_loading = false;
    self->m_file = file;
    emit self->changed();
    // A handler of changed may have deleted the object, so self is asked again.
    if (self && file.isEmpty()) {
        qWarning().noquote() << "Failed to load image:" << message;
        // Added before the signal, so that a handler which starts a new load takes it out again.
        failures().insert(self);
        emit self->failed(status, message);
    }
}

}
