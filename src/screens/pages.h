// The pages of this library.
#pragma once

namespace reader {

// Gives each its route; called once, before the first page opens.
void addScreens();

}
