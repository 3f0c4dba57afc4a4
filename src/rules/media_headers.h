// What a site is told when it is asked for the pictures, the cover or the sound of a source's book. Many give them only to their
// own pages and readers.
#pragma once

#include "base/task.h"
#include "model/book_source.h"
#include "rules/source_hosts.h"

namespace reader {

class MediaHeaders {
public:
    // The headers of the source, if there is one, and of the page that the book, or the chapter, has there. From the interface
    // thread; a script for the headers runs on the pool.
    static Task<MediaHeaders> of(BookSourcePtr source, QString page);

    MediaHeaders() = default;
    MediaHeaders(SourceHosts hosts, const TextMap& headers, const QString& page);

    // Any thread. `own` are those that the address itself names; they count more.
    TextMap headersFor(const QString& url, const TextMap& own = {}) const;
    // The headers for those who would take the source's logins along to wherever a server sends them.
    TextMap withoutLogins(const QString& url, const TextMap& own = {}) const;

private:
    TextMap withOwn(const QString& url, const TextMap& headers, const TextMap& own) const;

    SourceHosts m_hosts;
    TextMap m_headers;
    QString m_page;
};

}
