/*
 * Connects the C functions of the backup engine to Qt's types. compile turns a pattern into UTF-8
 * and then into code that the object owns; match runs that code over the UTF-16 units of a
 * subject. The engine calls back for stack, time and memory, and its opaque pointer leads to the
 * Run on the stack of compile or match, which has to live as long as the call.
 */
#include "base/regex_backup.h"

#include <cstdlib>

namespace {

// What the engine asks for while it compiles or matches.
struct Run {
    reader::Deadline& deadline;
    const char* stack = nullptr;
};

const char* stackTop() { return static_cast<const char*>(__builtin_frame_address(0)); }

constexpr size_t kMaxMemory = 512 << 20;
constexpr auto kCompileTime = std::chrono::seconds(2);
constexpr ptrdiff_t kMaxStack = 128 << 10;

}

extern "C" {

uint8_t* base_lre_compile(
    int* length, char* error, int errorSize, const char* pattern, size_t patternLength, int flags, void* opaque);
int base_lre_exec(uint8_t** capture, const uint8_t* code, const uint8_t* subject, int from, int length, int type, void* opaque);
int base_lre_get_capture_count(const uint8_t* code);

int base_lre_check_stack_overflow(void* opaque, size_t)
{
    // Measures the distance from where the engine was entered, in either direction, so the thread
    // needs at least 128 KiB left at that point.
    return std::abs(static_cast<const Run*>(opaque)->stack - stackTop()) > kMaxStack;
}

int base_lre_check_timeout(void* opaque) { return static_cast<const Run*>(opaque)->deadline.isOver(); }

void* base_lre_realloc(void*, void* memory, size_t size)
{
    // What std::realloc does with size 0 depends on the platform, so freeing is spelled out. A
    // refused size leaves the old block as it was.
    if (size == 0) {
        std::free(memory);
        return nullptr;
    }
    return size > kMaxMemory ? nullptr : std::realloc(memory, size);
}
}

namespace reader {

namespace {

enum EngineFlag {
    // The bits differ from those of Regex::Flag, where IgnoreCase is 1, so compile translates them
    // one by one.
    EngineIgnoreCase = 2,
    EngineMultiline = 4,
    EngineDotAll = 8,
    EngineUnicode = 16,
};

// Each unit by itself, halves of surrogate pairs included.
QByteArray unitsToUtf8(const QString& text)
{
    QByteArray bytes;
    for (const QChar c : text) {
        const uint unit = c.unicode();
        if (unit < 0x80) {
            bytes += char(unit);
        } else if (unit < 0x800) {
            bytes += char(0xc0 | unit >> 6);
            bytes += char(0x80 | (unit & 0x3f));
        } else {
            // The half 0xD83D becomes ED A0 BD, where toUtf8 would join a pair into one character
            // of four bytes.
            bytes += char(0xe0 | unit >> 12);
            bytes += char(0x80 | (unit >> 6 & 0x3f));
            bytes += char(0x80 | (unit & 0x3f));
        }
    }
    return bytes;
}

}

RegexBackup::~RegexBackup() { std::free(m_code); }

QString RegexBackup::compile(const QString& pattern, Regex::Flags flags)
{
    int engineFlags = 0;
    if (flags & Regex::IgnoreCase)
        engineFlags |= EngineIgnoreCase;
    if (flags & Regex::Multiline)
        engineFlags |= EngineMultiline;
    if (flags & Regex::DotAll)
        engineFlags |= EngineDotAll;
    if (flags & Regex::Unicode)
        engineFlags |= EngineUnicode;

    const QByteArray text = flags & Regex::Unicode ? pattern.toUtf8() : unitsToUtf8(pattern);
    Deadline deadline(kCompileTime, true);
    Run run {deadline, stackTop()};
    char error[128] = {};
    int length = 0;
    // Overwrites m_code without freeing it, so an object compiles once.
    m_code = base_lre_compile(&length, error, sizeof error, text.constData(), size_t(text.size()), engineFlags, &run);
    return m_code ? QString() : QString::fromUtf8(error);
}

// The engine counts the whole match as a group: (a)(b) gives 3 - 1 = 2.
int RegexBackup::groupCount() const { return base_lre_get_capture_count(m_code) - 1; }

RegexBackup::Outcome RegexBackup::match(
    const QString& subject, qsizetype from, Deadline& deadline, QList<qsizetype>& offsets) const
{
    const int groups = groupCount() + 1;
    const auto* units = reinterpret_cast<const uint8_t*>(subject.utf16());
    std::vector<uint8_t*> captures(size_t(groups) * 2);
    Run run {deadline, stackTop()};
    const int result = base_lre_exec(captures.data(), m_code, units, int(from), int(subject.size()), 1, &run);
    if (result < 0)
        return LimitReached;
    if (result == 0)
        return None;
    offsets.resize(groups * 2);
    // Captures are byte pointers into the subject, null for a group left out: byte 6 is unit 3.
    for (int i = 0; i < groups * 2; ++i)
        offsets[i] = captures[size_t(i)] ? (captures[size_t(i)] - units) / 2 : -1;
    return Found;
}

}
