// The QML module Reader.Reading: every QML file below src/reader, and what C++ gives to it.
#pragma once

namespace reader {

// Before the first view of the reading screen is loaded.
void registerReadingTypes();

}
