// What scripts in a source's rules can call: the evaluator that runs them, variables, digests, dates.
#pragma once

#include "base/task.h"
#include "model/book_source.h"

namespace reader::SourceJsEngine {

// An engine with the preset scripts, made and ended on the pool: several at once would hold the interface thread.
Task<std::shared_ptr<JsEngine>> newEngine(CancelToken cancel);

// Registers them on the source's own engine; does nothing when it has none. The first function of a name stays.
void setupChannels(const BookSourcePtr& source);
void setupSyncChannels(const BookSourcePtr& source);
// The channels that know nothing of a source: digests, dates and the like.
void setupPlainChannels(JsEngine& engine);
// The channels that only say in the log that they do nothing.
void setupUnsupportedChannels(const BookSourcePtr& source);

}
