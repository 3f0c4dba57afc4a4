// Pictures come from strangers: some take hours to decode, or gigabytes. Whatever reads one from a file, a book or the network
// asks here first and reads it here.
#pragma once

class QImage;
class QImageReader;

namespace reader {

// To be asked before the reader looks for anything else. False for what is no picture, too.
bool isHarmlessPicture(QImageReader& reader);

// Reads the picture as the reader was told, or with no side longer than that; null when it can't. Large pictures are read one
// after another.
QImage readPicture(QImageReader& reader, int longestSide = 0);

}
