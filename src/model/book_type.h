// The kinds of book, as `type` names them in books and sources.
#pragma once

#include <QtGlobal>

namespace reader::BookType {

enum : qint64 { novel, audio, comic, file };

}
