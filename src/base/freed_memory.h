// Gives the system back what a long job has freed: the allocator would keep it for the next one.
#pragma once

namespace reader {

// Called when a long job has ended. Runs on the pool; calls that come meanwhile are one.
void giveBackFreedMemory();

}
