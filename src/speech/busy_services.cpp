/*
 * Keeps a table from each busy service to its last answer and the end of its rest. audio() looks
 * there first and throws the kept answer without asking the engine; otherwise it asks, and records
 * a rest when the engine throws a busy answer. timeLeft() and forget() find the same entry by the
 * engine's service text, so voices with equal text rest together.
 */
#include "speech/busy_services.h"

#include <QDeadlineTimer>
#include <QHash>
#include <QLocale>

namespace reader {

namespace {

using namespace std::chrono_literals;

// For services that don't say how long.
constexpr auto kBusy = 5s;

struct Rest {
    QDeadlineTimer end;
    HttpError answer;
};

QHash<QString, std::shared_ptr<const Rest>>& rests()
{
    static QHash<QString, std::shared_ptr<const Rest>> rests;
    return rests;
}

// The header holds either seconds or a date: "120" gives two minutes, a date gives the time from
// now until then, and a missing or unreadable value gives kBusy.
std::chrono::milliseconds busyTime(const HttpResponse& response)
{
    const QString text = response.header(QStringLiteral("Retry-After")).trimmed();
    bool isNumber = false;
    qint64 seconds = text.toLongLong(&isNumber);
    if (!isNumber) {
        QDateTime time = QLocale::c().toDateTime(text, QStringLiteral("ddd, dd MMM yyyy hh:mm:ss 'GMT'"));
        // The text was parsed as local time; this keeps its digits and declares them UTC, without
        // shifting them.
        time.setTimeSpec(Qt::UTC);
        if (!time.isValid())
            return kBusy;
        // One of the two clocks may be wrong.
        seconds = QDateTime::currentDateTimeUtc().secsTo(time);
    }
    // At least a second, also for 0 or a date gone by, and at most a day.
    return std::chrono::seconds(std::clamp<qint64>(seconds, 1, 86400));
}

}

bool BusyServices::isBusy(const HttpError& answer) { return answer.response.status == 429 || answer.response.status == 503; }

Task<QByteArray> BusyServices::audio(std::shared_ptr<SpeechEngine> engine, TtsVoice voice, QString text, CancelToken cancel)
{
    const QString service = engine->service(voice);
    if (const auto rest = rests().value(service); rest && !rest->end.hasExpired())
        throw HttpError(rest->answer);
    try {
        co_return co_await engine->audio(voice, text, cancel);
    } catch (const HttpError& answer) {
        if (isBusy(answer))
            rests()[service] = std::make_shared<Rest>(QDeadlineTimer(busyTime(answer.response)), answer);
        // Other errors pass through too, but leave no rest behind.
        throw;
    }
}

std::chrono::milliseconds BusyServices::timeLeft(const SpeechEngine& engine, const TtsVoice& voice)
{
    const auto rest = rests().value(engine.service(voice));
    // An expired rest stays in the table until it is replaced or forgotten, and counts as 0 here.
    return std::chrono::milliseconds(rest ? rest->end.remainingTime() : 0);
}

void BusyServices::forget(const SpeechEngine& engine, const TtsVoice& voice) { rests().remove(engine.service(voice)); }

}
