// A pool for jobs that use fonts. These go with the application object: when the program ends, what waits there is
// dropped, and what runs ends first.
#pragma once

#include <QThreadPool>

namespace reader {

// Lives as long as the program.
QThreadPool& newDrawingPool(int threads);

}
