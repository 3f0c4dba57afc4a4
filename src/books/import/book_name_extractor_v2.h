// Finds a book's name in the title of a web page.
#pragma once

#include <QString>

namespace reader::BookNameExtractorV2 {

// Empty when neither the title nor the address has one.
QString extract(const QString& title, const QString& address);

}
