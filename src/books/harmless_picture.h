// Pictures come from strangers: some take hours to decode, or gigabytes.
#pragma once

class QImageReader;

namespace reader {

// To be asked before the reader looks for anything else. False for what is no picture, too.
bool isHarmlessPicture(QImageReader& reader);

}
