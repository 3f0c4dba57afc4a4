// Where the program is, and the ways to a book.
#pragma once

#include <QString>

namespace reader::GetNavigationExt {

// Whether the topmost page has the name, whatever its parameters.
bool isRoute(const QString& name);

}
