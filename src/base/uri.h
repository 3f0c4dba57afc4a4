// An address taken apart and put together again as text: nothing is encoded, folded or lower-cased on the way,
// because addresses are keys of the library.
#pragma once

#include <QString>

#include <optional>

namespace reader {

struct Uri {
    QString scheme; // as written; empty for a relative address
    std::optional<QString> authority; // what follows "//"
    QString path;
    std::optional<QString> query;
    std::optional<QString> fragment;

    // Throws an Error for what is no address, such as a port that is no number.
    static Uri parse(const QString& text);

    // Has a scheme and no fragment.
    bool isAbsolute() const { return !scheme.isEmpty() && !fragment; }
    // Empty without an authority.
    QString host() const;
    // Empty when none is given, or when it is the scheme's own.
    QString port() const;
    // Scheme, host and port of an http or https address, in lower case as they compare; else empty.
    QString origin() const;

    // The reference as seen from this address (RFC 3986, 5.2).
    Uri resolve(const Uri& reference) const;
    QString toString() const;
};

namespace UriExt {
// An empty address for what is none.
Uri parseX(const QString& text);
}

}
