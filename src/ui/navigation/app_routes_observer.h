// Whether a reader is open anywhere on the stack, and how to drop it.
#pragma once

#include <QString>

namespace reader::AppRoutesObserver {

// Whether a route of that name is open, whatever its parameters.
bool hasRoute(const QString& name);
// Closes all routes of that name, wherever they lie.
void removeRoute(const QString& name);

}
