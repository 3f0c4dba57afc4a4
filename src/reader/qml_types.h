// The QML module Reader.Reading: everything in src/reader/qml, and what C++ gives to it.
#pragma once

namespace reader {

// Before the first view of the reading screen is loaded.
void registerReadingTypes();

}
