// Runs ECMAScript patterns on PCRE2 or on RegexBackup behind one interface. A Regex shares a
// Program, which Program::of takes from a cache or builds by rewriting the pattern and compiling
// it for the engine that can take it. Program::find turns both engines' results into the same list
// of offsets; forEachMatch repeats it under one deadline, and matchAll, replace and split build on
// that. A Program stays const once built, and what PCRE2 writes to while matching lives in one
// Workspace per thread.
#define PCRE2_CODE_UNIT_WIDTH 16

#include "base/regex.h"

#include "base/deadline.h"
#include "base/regex_backup.h"
#include "base/regex_pattern.h"

#include <QHash>
#include <QMutex>

#include <pcre2.h>

namespace reader {

namespace {

// What one call may take, however its pattern explodes. Long texts take their time without exploding, above all with the
// backup engine.
constexpr auto kTimeLimit = std::chrono::milliseconds(500);
// Added to the fixed limit for each unit of the subject: 10 million units give PCRE2 another 1 s
// and the backup engine another 10 s.
constexpr auto kTimePerUnit = std::chrono::nanoseconds(100);
constexpr auto kBackupTimePerUnit = std::chrono::nanoseconds(1000);

constexpr size_t kJitStack = 64 << 20; // reserved, and used only as far as a match needs it
constexpr uint kHeapLimit = 512 << 10; // KiB, where the just-in-time compiler isn't available
constexpr qsizetype kMaxPrograms = 2000;

// The programs that one pattern may have.
enum Variant {
    AnySubject = 0,
    // These bits lie above those of Flags, so that both fit into one int as the cache key:
    // IgnoreCase and Multiline with LineFeeds give 3 | 512 = 515.
    WholeSubject = 1 << 8, // has to match from end to end
    LineFeeds = 1 << 9, // only for subjects whose lines all end in "\n"
};

// From this length on, finding out how a subject breaks its lines pays off.
constexpr qsizetype kLongSubject = 10'000;

// One pass without a branch, in the width of a unit, which the compiler turns into wide steps.
bool breaksOnlyByLineFeeds(const QString& subject)
{
    char16_t other = 0;
    for (const char16_t unit : std::u16string_view(QStringView(subject).utf16(), size_t(subject.size())))
        other |= char16_t((unit == u'\r') | (unit == u'\u2028') | (unit == u'\u2029'));
    return !other;
}

// PCRE2 calls this at each (?C1) that the rewriter put into the pattern. One step in 64 reads the
// clock, and the count lives in the deadline, so it runs on over many short matches. The error
// code makes pcre2_match give up, which find reports as a met limit.
int onCallout(pcre2_callout_block* /*block*/, void* data)
{
    auto* deadline = static_cast<Deadline*>(data);
    return (++deadline->steps & 63) == 0 && deadline->isOver() ? PCRE2_ERROR_CALLOUT : 0;
}

// What a thread needs to run any program.
class Workspace {
public:
    static Workspace& ofThread()
    {
        thread_local Workspace workspace;
        return workspace;
    }

    Workspace() : m_context(pcre2_match_context_create(nullptr))
    {
        pcre2_set_match_limit(m_context, UINT32_MAX); // the deadline holds, since the steps take very different times
        pcre2_set_heap_limit(m_context, kHeapLimit);
        renewStack();
    }
    ~Workspace()
    {
        pcre2_match_data_free(m_data);
        pcre2_match_context_free(m_context);
        pcre2_jit_stack_free(m_stack);
    }
    Q_DISABLE_COPY(Workspace)

    pcre2_match_context* context(Deadline& deadline)
    {
        // The context keeps a bare pointer to the deadline, so it has to be set anew for each
        // match and is stale once the caller's deadline is gone.
        pcre2_set_callout(m_context, onCallout, &deadline);
        return m_context;
    }
    pcre2_match_data* data(int groups)
    {
        if (!m_data || pcre2_get_ovector_count(m_data) < uint(groups) + 1) {
            pcre2_match_data_free(m_data);
            m_data = pcre2_match_data_create(uint(groups) + 1, nullptr);
        }
        return m_data;
    }

    // Gives back the memory of a stack that a match filled.
    void renewStack()
    {
        pcre2_jit_stack_free(m_stack);
        m_stack = pcre2_jit_stack_create(32 << 10, kJitStack, nullptr);
        pcre2_jit_stack_assign(m_context, nullptr, m_stack);
    }

private:
    pcre2_match_context* m_context;
    pcre2_jit_stack* m_stack = nullptr;
    pcre2_match_data* m_data = nullptr;
};

}

// Has neither code nor backup when the rewriter found an error. A failed backup compile leaves
// backup set, so error has to be looked at before either is used.
struct Regex::Program {
    QString pattern;
    Flags flags;
    QString error;
    int groupCount = 0;
    pcre2_code* code = nullptr;
    std::unique_ptr<RegexBackup> backup;

    Program(const QString& pattern, Flags flags, Variant variant);
    ~Program() { pcre2_code_free(code); }
    Q_DISABLE_COPY(Program)

    void compile(const QString& text, bool lineEdges);
    void compileBackup(const QString& text);
    Deadline deadlineFor(const QString& subject) const
    {
        return Deadline(
            kTimeLimit + (backup ? kBackupTimePerUnit : kTimePerUnit) * subject.size(), subject.size() >= kLongSubject);
    }
    // Fills the offsets and tells whether there is a match.
    bool find(const QString& subject, qsizetype from, Deadline& deadline, QList<qsizetype>& offsets, bool& limitReached) const;

    static std::shared_ptr<const Program> of(const QString& pattern, Flags flags, Variant variant = AnySubject);
};

Regex::Program::Program(const QString& pattern, Flags flags, Variant variant) : pattern(pattern), flags(flags)
{
    const bool whole = variant == WholeSubject;
    if (flags & Unicode) {
        // The pattern isn't rewritten here, so ^ and $ might mean line edges. The two look-arounds
        // hold just where no character comes before or after, under any flags. The group keeps an
        // alternation together without shifting the group numbers.
        compileBackup(whole ? u"(?<![^])(?:"_qs + pattern + u")(?![^])"_qs : pattern);
        if (error.isEmpty())
            groupCount = backup->groupCount();
        return;
    }

    const auto complete = [whole](const QString& text) { return whole ? u"^(?:"_qs + text + u")$"_qs : text; };
    const RegexPattern rewritten
        = RegexPattern::rewrite(pattern, flags, variant == LineFeeds ? RegexPattern::Pcre2LineFeeds : RegexPattern::Pcre2);
    error = rewritten.error;
    if (!error.isEmpty())
        return;
    groupCount = rewritten.groupCount;
    if (!rewritten.needsBackup)
        compile(complete(rewritten.text), variant == LineFeeds);
    // There is no code either because the rewriter asked for the backup engine or because PCRE2
    // refused the text. The backup engine gets its own text, with other references and without
    // callouts.
    if (!code)
        compileBackup(complete(RegexPattern::rewrite(pattern, flags, RegexPattern::Backup).text));
}

// Leaves no code when PCRE2 refuses the pattern.
void Regex::Program::compile(const QString& text, bool lineEdges)
{
    uint options = PCRE2_ALT_BSUX | PCRE2_ALLOW_EMPTY_CLASS | PCRE2_MATCH_UNSET_BACKREF | PCRE2_DOLLAR_ENDONLY;
    if (lineEdges)
        options |= PCRE2_MULTILINE | PCRE2_ALT_CIRCUMFLEX;
    int problem = 0;
    PCRE2_SIZE offset = 0;
    pcre2_compile_context* context = pcre2_compile_context_create(nullptr);
    pcre2_set_newline(context, PCRE2_NEWLINE_LF);
    code = pcre2_compile(text.utf16(), PCRE2_SIZE(text.size()), options, &problem, &offset, context);
    pcre2_compile_context_free(context);
    if (code)
        pcre2_jit_compile(code, PCRE2_JIT_COMPLETE);
}

// IgnoreCase is passed on even for rewritten patterns: characters and classes are spelled out in
// all their cases, but what a reference has to equal is known only during the match.
void Regex::Program::compileBackup(const QString& text)
{
    // Rewritten patterns spell out what these flags mean.
    const Flags engineFlags = flags & Unicode ? flags : flags & IgnoreCase;
    backup = std::make_unique<RegexBackup>();
    error = backup->compile(text, engineFlags);
}

// Compiles outside the lock, so that a slow pattern doesn't hold up other threads. Two threads may
// thus build the same program; the later insert replaces the earlier, and both stay usable.
// Clearing the full cache doesn't harm a Regex either, since it holds its own shared pointer.
std::shared_ptr<const Regex::Program> Regex::Program::of(const QString& pattern, Flags flags, Variant variant)
{
    static QMutex mutex;
    static QHash<std::pair<QString, int>, std::shared_ptr<const Program>> programs;

    const std::pair key(pattern, flags.toInt() | variant);
    {
        const QMutexLocker lock(&mutex);
        if (const auto known = programs.constFind(key); known != programs.constEnd())
            return *known;
    }
    auto program = std::make_shared<const Program>(pattern, flags, variant);
    const QMutexLocker lock(&mutex);
    if (programs.size() >= kMaxPrograms)
        programs.clear();
    programs.insert(key, program);
    return program;
}

bool Regex::Program::find(
    const QString& subject, qsizetype from, Deadline& deadline, QList<qsizetype>& offsets, bool& limitReached) const
{
    // A start at the very end is allowed, since an empty match may stand there. One unit further
    // ends the loop of forEachMatch.
    if (!error.isEmpty() || from < 0 || from > subject.size())
        return false;
    if (backup) {
        const RegexBackup::Outcome outcome = backup->match(subject, from, deadline, offsets);
        limitReached = outcome == RegexBackup::LimitReached;
        return outcome == RegexBackup::Found;
    }

    Workspace& workspace = Workspace::ofThread();
    pcre2_match_data* data = workspace.data(groupCount);
    const int found
        = pcre2_match(code, subject.utf16(), PCRE2_SIZE(subject.size()), PCRE2_SIZE(from), 0, data, workspace.context(deadline));
    if (found <= 0) {
        limitReached = found != PCRE2_ERROR_NOMATCH;
        if (found == PCRE2_ERROR_JIT_STACKLIMIT)
            workspace.renewStack();
        return false;
    }
    const PCRE2_SIZE* ends = pcre2_get_ovector_pointer(data);
    offsets.resize((groupCount + 1) * 2);
    // PCRE2 returns the highest group that matched plus one. For (a)|(b)|(c) on "b" that is 3:
    // group 1 is unset, group 3 lies beyond the count, and the offsets become 0, 1, -1, -1, 0, 1,
    // -1, -1.
    for (int i = 0; i < offsets.size(); ++i)
        offsets[i] = i < found * 2 && ends[i] != PCRE2_UNSET ? qsizetype(ends[i]) : -1;
    return true;
}

QString Regex::Match::text(int group) const
{
    return hasGroup(group) ? m_subject.sliced(start(group), length(group)) : QString();
}

Regex::Regex() = default;
Regex::Regex(const QString& pattern, Flags flags) : m_program(Program::of(pattern, flags)) { }

bool Regex::isValid() const { return m_program && m_program->error.isEmpty(); }
QString Regex::error() const { return m_program ? m_program->error : QString(); }
QString Regex::pattern() const { return m_program ? m_program->pattern : QString(); }
Regex::Flags Regex::flags() const { return m_program ? m_program->flags : NoFlag; }

std::optional<Regex::Match> Regex::match(const QString& subject, qsizetype from, bool* limitReached) const
{
    bool limit = false;
    std::optional<Match> result;
    if (m_program) {
        Deadline deadline = m_program->deadlineFor(subject);
        Match match;
        if (m_program->find(subject, from, deadline, match.m_offsets, limit)) {
            match.m_subject = subject;
            result = std::move(match);
        }
    }
    if (limitReached)
        *limitReached = limit;
    return result;
}

bool Regex::hasMatch(const QString& subject, bool* limitReached) const { return match(subject, 0, limitReached).has_value(); }

bool Regex::matchesWhole(const QString& subject) const
{
    // A broken pattern could become valid inside the added group: with the flag u, "a)(?:b" would
    // turn into "(?:a)(?:b)".
    if (!isValid())
        return false;
    // Comparing the first match with the ends wouldn't do: a|ab finds "a" in "ab", while the
    // anchored program makes the engine go on to "ab".
    Regex whole;
    whole.m_program = Program::of(pattern(), flags(), WholeSubject);
    return whole.hasMatch(subject);
}

// Gives false when the engine's limit was met. One match after another: a long text may hold millions.
bool Regex::forEachMatch(const QString& subject, const std::function<bool(const Match&)>& use) const
{
    if (!m_program)
        return true;
    std::shared_ptr<const Program> program = m_program;
    // PCRE2 looks for the next line by itself where it may, which is ten times as fast.
    if (flags() & Multiline && program->code && subject.size() >= kLongSubject && breaksOnlyByLineFeeds(subject))
        program = Program::of(pattern(), flags(), LineFeeds);
    // Built after the program is chosen, since the engine decides on the time, and shared by all
    // matches, so that the whole walk is limited.
    Deadline deadline = program->deadlineFor(subject);
    bool limit = false;
    Match match;
    match.m_subject = subject;
    for (qsizetype from = 0; program->find(subject, from, deadline, match.m_offsets, limit);) {
        // Without the extra unit an empty match would be found again at the same place. x* on "ab"
        // matches at 0, 1 and 2, then 3 lies beyond the subject.
        from = match.end() + (match.length() == 0 ? 1 : 0);
        if (!use(match))
            break;
    }
    return !limit;
}

QList<Regex::Match> Regex::matchAll(const QString& subject, bool* limitReached, qsizetype most) const
{
    QList<Match> matches;
    bool isTooMany = false;
    const bool isComplete = forEachMatch(subject, [&](const Match& match) {
        // A stop by this function still counts as complete in forEachMatch, so the surplus is
        // noted here. With most = 2, a third match is looked for and dropped, which tells two from
        // more than two.
        isTooMany = matches.size() == most;
        if (!isTooMany)
            matches += match;
        return !isTooMany;
    });
    if (limitReached)
        *limitReached = isTooMany || !isComplete;
    return matches;
}

QString Regex::replace(const QString& subject, const std::function<QString(const Match&)>& replacement, bool* limitReached) const
{
    QString result;
    qsizetype end = 0;
    const bool isComplete = forEachMatch(subject, [&](const Match& match) {
        result += QStringView(subject).sliced(end, match.start() - end);
        result += replacement(match);
        end = match.end();
        return true;
    });
    if (limitReached)
        *limitReached = !isComplete;
    // A partial result is thrown away. The second case means no match, or one empty match at 0
    // replaced with nothing; the subject is right for both.
    if (!isComplete || (end == 0 && result.isEmpty()))
        return subject;
    return result += QStringView(subject).sliced(end);
}

QString Regex::replace(const QString& subject, const QString& literal) const
{
    return replace(subject, [&literal](const Match&) { return literal; });
}

QStringList Regex::split(const QString& subject) const
{
    // "," cuts "a,,b" into "a", "" and "b"; x* cuts "ab" at 1 alone, as its empty matches at 0 and
    // 2 are passed over.
    QStringList pieces;
    qsizetype end = 0;
    const bool isComplete = forEachMatch(subject, [&](const Match& match) {
        // An empty match cuts only between two characters.
        if (match.length() == 0 && (match.start() == end || match.start() == subject.size()))
            return true;
        pieces += subject.sliced(end, match.start() - end);
        end = match.end();
        return true;
    });
    return isComplete ? pieces << subject.sliced(end) : QStringList(subject);
}

QString Regex::escape(const QString& text)
{
    QString result;
    for (const QChar c : text) {
        // The dash isn't among these, so the result belongs outside of brackets: "1+1" becomes
        // "1\+1", but "a-z" stays as it is.
        if (QStringView(u"\\^$.*+?()[]{}|").contains(c))
            result += u'\\';
        result += c;
    }
    return result;
}

}
