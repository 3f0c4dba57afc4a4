// Unpacks an answer's body while it comes. The library could do that itself, but newer ones give up on servers that name a
// charset as the encoding of a page.
#pragma once

#include <QByteArray>

#include <functional>
#include <memory>

namespace reader {

class ContentDecoder {
public:
    using Write = std::function<bool(const char* data, size_t size)>;
    // What requests offer to take.
    static constexpr char accepted[] = "gzip, deflate, br, zstd";

    // Of the header "Content-Encoding": null where the body is to be read as it comes.
    static std::unique_ptr<ContentDecoder> of(const QByteArray& encodings);
    virtual ~ContentDecoder() = default;
    // False when the data is damaged or `write` wants no more.
    virtual bool decode(const char* data, size_t size, const Write& write) = 0;
};

}
