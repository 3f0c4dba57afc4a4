// Follows a table of contents or a chapter over all its pages.
#pragma once

#include "base/cancel_token.h"
#include "base/task.h"
#include "model/story.h"

#include <QSet>

#include <functional>

namespace reader::StoryExt {

using Report = std::function<Task<>(QList<Story>)>;

// The pages of the contents that the page is or links to, in reading order. `report` gets them as they come. Fails when one
// doesn't come, or when there are no contents.
Task<QList<Story>> getTocStories(QString link, QString base, Report report, CancelToken cancel = {});

// The page itself if it lists chapters, or else the contents that it links to; empty when there are none.
Task<Story> findToc(Story story, QString base, CancelToken cancel = {});

// The pages of a chapter in reading order; none of `others`, which are the book's other chapters as `comparableLink` gives
// them. Fails when one doesn't come.
Task<QList<Story>> getContentStories(QString link, QString base, QSet<QString> others = {}, CancelToken cancel = {});

// Each chapter once, where it is listed last, and the first one first.
QList<StoryNode> chaptersFrom(const QList<Story>& stories);

}
