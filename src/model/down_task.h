// One file that is fetched from a URL into one of the program's folders.
#pragma once

#include "base/cancel_token.h"
#include "base/json.h"
#include "base/task.h"
#include "model/down_status.h"

#include <QProperty>
#include <QStringList>

#include <memory>
#include <optional>

namespace reader {

struct DownTaskFields {
    QString id;
    QString url;
    // The name of the folder below the data root, and of the file in it.
    QString folder;
    QString fileName;
    // The book made from the file, when there is one.
    QString bookUrl;
    // -1 until the size is known.
    qint64 totalUnitCount = -1;
    qint64 completedUnitCount = 0;
    DownStatus status = DownStatus::enqueued;
    std::optional<QByteArray> resumeData;
    // Milliseconds since 1970; `completeAt` is 0 while the file is not complete.
    qint64 createAt = 0;
    qint64 updateAt = 0;
    qint64 completeAt = 0;
};

class DownTask;
using DownTaskPtr = std::shared_ptr<DownTask>;

class DownTask : public DownTaskFields {
public:
    explicit DownTask(DownTaskFields fields);

    // 0 to 1, or -1 while the size is unknown.
    QProperty<double> progress;
    // The downloader's rate estimate: when it last took a sample, and bytes a second.
    qint64 speedSampleTime = 0;
    double speed = 0;
    // The user has given the address himself since the program began.
    bool isChosen = false;
    // Why it failed, in the user's language.
    QString failure;
    // Ends the task's latest transfer.
    CancelToken cancelToken;
    // The end of that transfer.
    std::optional<Deferred<>> transfer;

    static DownTaskPtr empty();
    // The file gets a name of its own: neither that of a file in the folder nor one of `takenNames`,
    // the names of downloads that have no file yet.
    static DownTaskPtr fromUrl(const QString& url, const QStringList& takenNames = {}, const QString& fileName = {});
    DownTaskPtr copyWith(const std::optional<QString>& fileName = std::nullopt) const;

    QString filePath() const;
    // Deletes the file and gives its path, or none when there was nothing to delete.
    std::optional<QString> delete_() const;

    Json toJson() const;
    QString toString() const { return toText(toJson()); }
};

}
