// The discovery categories of a book source.
#pragma once

#include "model/discovery_child.h"

namespace reader {

class BookSource;

namespace BookSourceExplore {

// The categories that have an address. Built once for each address and description of a source, so everyone gets the
// same entries. Building may run a script of the source: a job on the pool can do it first.
QList<DiscoveryChildPtr> getDiscoveryChildren(const BookSource& source);

}

}
