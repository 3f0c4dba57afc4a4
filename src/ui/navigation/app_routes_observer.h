// Drops pages by their names.
#pragma once

#include <QString>

namespace reader::AppRoutesObserver {

// Closes all routes of that name, wherever they lie.
void removeRoute(const QString& name);

}
