// All pages of the program: each library adds its own.
#pragma once

namespace reader {

void registerRoutes();

}
