// Tells the user what became of a damaged library.
#pragma once

#include "store/salvage.h"

namespace reader::store {

// Belongs to the interface thread.
void tellDamage(const QString& damaged, const Salvaged& salvaged);

}
