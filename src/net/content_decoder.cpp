/*
 * Turns the value of a "Content-Encoding" header into a decoder that takes a body piece by piece.
 * The decoders keep their library's state between calls of `decode` and hand what they unpack to
 * `write` in parts of at most 64 KB. Where a body was packed several times, `Chain` makes the
 * output of one decoder the input of the next. A false from `write` ends the work at once and
 * comes back through all the steps to the caller.
 */
#include "net/content_decoder.h"

#include <array>
#include <vector>

#include <brotli/decode.h>
#include <zlib.h>
#include <zstd.h>

namespace reader {

namespace {

using Buffer = std::array<char, 64 << 10>;

class Inflate : public ContentDecoder {
public:
    ~Inflate() override { inflateEnd(&m_stream); }
    bool decode(const char* data, size_t size, const Write& write) override
    {
        // The first two bytes decide the format, and they may come in separate pieces. Until both
        // are there, input gathers in `m_first` and nothing is written; then decoding starts from
        // that copy, which includes the piece just given.
        if (!m_hasBegun) {
            m_first.append(data, qsizetype(size));
            if (m_first.size() < 2)
                return true;
            begin();
            data = m_first.constData();
            size = size_t(m_first.size());
        }
        m_stream.next_in = reinterpret_cast<Bytef*>(const_cast<char*>(data));
        m_stream.avail_in = uInt(size);
        Buffer out;
        // Some servers append something to the packed page.
        while (!m_hasEnded) {
            m_stream.next_out = reinterpret_cast<Bytef*>(out.data());
            m_stream.avail_out = uInt(out.size());
            const int result = inflate(&m_stream, Z_NO_FLUSH);
            const size_t made = out.size() - m_stream.avail_out;
            // Comes before the look at `result`, since the call that ends the stream may have made
            // output too.
            if (made > 0 && !write(out.data(), made))
                return false;
            if (result == Z_STREAM_END) {
                // A file may consist of several that follow one another.
                m_hasEnded = m_stream.avail_in == 0 || *m_stream.next_in != 0x1f || inflateReset(&m_stream) != Z_OK;
                continue;
            }
            // No progress was possible, which isn't damage: the last round filled `out` just as
            // the input ran out, and zlib had nothing left to hand over.
            if (result == Z_BUF_ERROR)
                return true;
            if (result != Z_OK)
                return false;
            // Input that is used up isn't enough to stop: with `out` full, zlib may hold more, so
            // another round asks for it.
            if (m_stream.avail_in == 0 && m_stream.avail_out > 0)
                return true;
        }
        return true;
    }

private:
    // "deflate" comes with a head as it should, or without.
    void begin()
    {
        m_hasBegun = true;
        const auto first = uchar(m_first[0]);
        const auto second = uchar(m_first[1]);
        const bool isGzip = first == 0x1f && second == 0x8b;
        // A zlib head has the method in the low half of its first byte, and both bytes together
        // are a multiple of 31: 0x78 0x9c gives method 8, and 0x789c is 30876, or 31 * 996.
        const bool isZlib = (first & 0x0f) == Z_DEFLATED && (first << 8 | second) % 31 == 0;
        // With 32 added, zlib tells gzip and zlib heads apart itself; a negative size means bare
        // data without a head.
        inflateInit2(&m_stream, isGzip || isZlib ? MAX_WBITS + 32 : -MAX_WBITS);
    }

    z_stream m_stream = {};
    QByteArray m_first;
    bool m_hasBegun = false;
    bool m_hasEnded = false;
};

class Brotli : public ContentDecoder {
public:
    bool decode(const char* data, size_t size, const Write& write) override
    {
        auto* next = reinterpret_cast<const uint8_t*>(data);
        Buffer out;
        while (true) {
            auto* place = reinterpret_cast<uint8_t*>(out.data());
            size_t room = out.size();
            // Moves `next` on and lowers `size` by what it read, so another round continues where
            // this one stopped.
            const auto result = BrotliDecoderDecompressStream(m_state.get(), &size, &next, &room, &place, nullptr);
            if (room < out.size() && !write(out.data(), out.size() - room))
                return false;
            // A need for more input counts as success: the next piece goes on with the same state.
            if (result != BROTLI_DECODER_RESULT_NEEDS_MORE_OUTPUT)
                return result != BROTLI_DECODER_RESULT_ERROR;
        }
    }

private:
    std::unique_ptr<BrotliDecoderState, decltype(&BrotliDecoderDestroyInstance)> m_state {
        BrotliDecoderCreateInstance(nullptr, nullptr, nullptr), BrotliDecoderDestroyInstance};
};

class Zstd : public ContentDecoder {
public:
    bool decode(const char* data, size_t size, const Write& write) override
    {
        ZSTD_inBuffer in {data, size, 0};
        Buffer out;
        while (true) {
            ZSTD_outBuffer part {out.data(), out.size(), 0};
            if (ZSTD_isError(ZSTD_decompressStream(m_state.get(), &part, &in)))
                return false;
            if (part.pos > 0 && !write(out.data(), part.pos))
                return false;
            // A part that is filled to the brim may leave more inside the decoder even when all
            // input is read, so only one with room to spare ends the loop.
            if (in.pos == in.size && part.pos < part.size)
                return true;
        }
    }

private:
    std::unique_ptr<ZSTD_DStream, decltype(&ZSTD_freeDStream)> m_state {ZSTD_createDStream(), ZSTD_freeDStream};
};

// A body that was packed several times.
class Chain : public ContentDecoder {
public:
    explicit Chain(std::vector<std::unique_ptr<ContentDecoder>> steps) : m_steps(std::move(steps)) { }
    bool decode(const char* data, size_t size, const Write& write) override { return decodeFrom(0, data, size, write); }

private:
    // The calls are nested, so the buffers of all steps lie on the stack at once: with five steps,
    // 5 * 64 KB = 320 KB.
    bool decodeFrom(size_t step, const char* data, size_t size, const Write& write)
    {
        if (step == m_steps.size())
            return write(data, size);
        return m_steps[step]->decode(
            data, size, [&](const char* part, size_t length) { return decodeFrom(step + 1, part, length, write); });
    }

    std::vector<std::unique_ptr<ContentDecoder>> m_steps;
};

}

// For "gzip, br" the steps are Brotli, then Inflate. A single unknown name makes the whole result
// null, even beside known ones.
std::unique_ptr<ContentDecoder> ContentDecoder::of(const QByteArray& encodings)
{
    constexpr int most = 5;
    std::vector<std::unique_ptr<ContentDecoder>> steps;
    for (const QByteArray& part : encodings.toLower().split(',')) {
        const QByteArray name = part.trimmed();
        std::unique_ptr<ContentDecoder> step;
        if (name == "gzip" || name == "x-gzip" || name == "deflate")
            step = std::make_unique<Inflate>();
        else if (name == "br")
            step = std::make_unique<Brotli>();
        else if (name == "zstd")
            step = std::make_unique<Zstd>();
        else if (name.isEmpty() || name == "identity" || name == "none")
            continue;
        else
            return nullptr;
        // What was done last is undone first.
        steps.insert(steps.begin(), std::move(step));
    }
    if (steps.empty() || steps.size() > most)
        return nullptr;
    return steps.size() == 1 ? std::move(steps.front()) : std::make_unique<Chain>(std::move(steps));
}

}
