// The links in the head of a web page: to its style sheets, feeds and the like.
#pragma once

#include "base/regex.h"

#include <QStringList>

namespace reader {

// The addresses of the links whose tags hold the kind. The page lies at `address`.
QStringList headLinks(const QString& head, const QString& address, const Regex& kind);

}
