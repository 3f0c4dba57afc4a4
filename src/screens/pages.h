// What this library brings into the program.
#pragma once

namespace reader {

// Gives each page its route, and books their list of groups; called once, before the first page opens.
void addScreens();

}
