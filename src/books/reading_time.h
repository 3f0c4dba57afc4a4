// Keeps the time that is spent with a book, in one record for each hour.
//
// Whoever shows a book starts a record, updates it every minute, pauses it while the book is out of sight and ends it.
// Start, update and resume give the record to go on with.
#pragma once

#include "model/book.h"
#include "model/read_record.h"

#include <QDateTime>

namespace reader::BookOnRead {

// `type` is 0 for reading, 1 for listening. Goes on with this hour's record unless forced.
Task<ReadRecord> durationRecordStart(BookPtr book, qint64 type, bool force = false);
Task<ReadRecord> durationRecordUpdate(BookPtr book, ReadRecord record, QDateTime time, bool forceRestart = false);
Task<ReadRecord> durationRecordPause(ReadRecord record, QDateTime time = QDateTime::currentDateTime());
Task<ReadRecord> durationRecordResume(BookPtr book, ReadRecord record, QDateTime time = QDateTime::currentDateTime());
Task<ReadRecord> durationRecordEnd(ReadRecord record, QDateTime now = QDateTime::currentDateTime());

}
