/*
 * Writes the place and the times of a book's read-aloud as one flat JSON object.
 */
#include "model/speech_record.h"

namespace reader {

Json SpeechRecord::toJson() const
{
    return {{"bookUrl", bookUrl}, {"bookName", bookName}, {"chapterIdx", chapterIdx}, {"progress", progress}, {"firstRead", firstRead}, {"lastRead", lastRead}, {"duration", duration}};
}

}
