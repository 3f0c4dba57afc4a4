// What went wrong, in words for the user.
#pragma once

#include <QString>

#include <exception>

namespace reader {

QString reasonOf(const std::exception_ptr& error);

}
