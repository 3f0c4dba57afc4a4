// One JavaScript runtime: the code that sources and feeds embed in their rules runs here, and reaches the program only
// through the channels that are registered. No files, no processes, no network.
#pragma once

#include "base/cancel_token.h"
#include "base/json.h"

#include <QByteArray>
#include <QString>

#include <chrono>
#include <functional>
#include <memory>
#include <optional>
#include <utility>
#include <vector>

namespace reader {

class JsContext;

// The named values of one evaluation, in order.
using JsBindings = std::vector<std::pair<QString, Json>>;

struct JsLimits {
    // An engine whose memory a script filled starts afresh: what scripts defined is gone, channels and presets stay.
    std::size_t memory = 128u << 20;
    std::size_t stack = 4u << 20;
    // No single evaluation runs longer, whatever it loops over.
    std::chrono::milliseconds time = std::chrono::seconds(35);
    // Goes by the script's own work. Only for scripts that wait for nobody.
    bool countsWork = false;
    // Ends what runs with a CancelledError, and whatever the engine is given afterwards.
    CancelToken cancel = {};
};

// The preset scripts that an engine gets besides `utils`.
struct JsSetup {
    bool withChardet = false;
    bool withHappy = false;
    bool withStory = false;
};

// An engine belongs to one run at a time and may move between threads from run to run.
class JsEngine {
public:
    // What a script's `sendMessage` gets back; the argument is the decoded JSON text.
    using Channel = std::function<Json(const Json& arguments)>;

    explicit JsEngine(JsLimits limits = {});
    ~JsEngine();
    JsEngine(const JsEngine&) = delete;
    JsEngine& operator=(const JsEngine&) = delete;

    // The preset scripts, read once at start-up before any engine is set up.
    static void loadPresetJs();
    // The sources of the preset scripts; asking before they are read is an error.
    static const QString& utilsJS();
    static const QString& chardetJs();
    static const QString& storyJS();
    static const QString& bigIntJs();
    static const QString& happyJS();

    void setup(JsSetup flags = {});
    // An engine that is set up, as far as the preset scripts are there.
    static std::shared_ptr<JsEngine> withPresets(JsLimits limits = {}, JsSetup flags = {});

    // The value of the code's last statement; null when it has none or the code failed. Whole numbers come as integers.
    Json evaluate(const QString& code, bool limitWhile = true);
    // The same with named values, which reach the code exactly as given and stay set afterwards. A null binding is `undefined`.
    // `time` shortens the limit of this engine.
    Json eval(const QString& code, const JsBindings& bindings = {}, std::chrono::milliseconds time = std::chrono::hours(1));
    // Why the last evaluation failed; empty when it didn't.
    QString lastError() const;

    // The lower-case charset name of the first 4,096 bytes, or empty.
    QString detectEncoding(const QByteArray& bytes);

    // The first function of a name stays.
    void onMessage(const QString& channel, Channel function);

    // Runs the timers that are due; the holder of an engine without an event loop calls it while it waits.
    // Gives the time until the next one, or none when nothing is pending.
    std::optional<std::chrono::milliseconds> runTimers();

    // A line of the program's log that a script wants. Endless loops write more than a disk holds.
    static void print(const QString& text);

    // The engine that serves whatever has none of its own: one for each thread.
    static JsEngine& shared();
    // Takes the place of this thread's engine; the new one may have been made on another thread.
    static void setShared(std::shared_ptr<JsEngine> engine);

    // Statements that assign the bindings, and a text as a template literal.
    static QString bindings2Js(const JsBindings& bindings);
    static QString backquoteEscape(const QString& text);

private:
    struct Runtime;
    // The interpreter, a new one when scripts have spent the last.
    JsContext& context();

    std::unique_ptr<Runtime> m_runtime;
};

// JSON, or a JavaScript literal with unquoted keys or single quotes; null for anything else. Literals are evaluated in
// an engine of their own without channels, since this text comes from outside.
Json tryJsonDecode(const QString& text);

// Whether what stands between these pieces of a script is in quotes, in a pattern or in a comment, and a text for such places, in
// JSON as well.
bool isInQuotes(const QString& before, const QString& after);
QString quotable(const QString& text);
// For outside quotes. Where a script can't be read, it may stand within them after all: its texts are no code there, either.
QString literalOf(const Json& value);

// While it lives, all literals that this thread decodes share one time limit. Once that is over they fail with an Error.
class JsLiteralLimit {
public:
    explicit JsLiteralLimit(std::chrono::milliseconds time);
    ~JsLiteralLimit();
    JsLiteralLimit(const JsLiteralLimit&) = delete;
    JsLiteralLimit& operator=(const JsLiteralLimit&) = delete;

private:
    const std::optional<std::chrono::milliseconds> m_around;
};

// The text in the first place of a channel's arguments, or none; all arguments as texts.
std::optional<QString> jsChannelGetFirstArg(const Json& arguments);
QStringList jsChannelGetArgList(const Json& arguments);

// A value as the program turns it into text: 1, 1.0, true, [a, b], {key: a}.
QString valueText(const Json& value);

}
