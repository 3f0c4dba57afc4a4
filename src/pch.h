// What nearly every file of the program includes, compiled once for each library.
#pragma once

#include <QtCore/QtCore>

#include <QCoroTask>

#include <nlohmann/json.hpp>

#include <algorithm>
#include <functional>
#include <memory>
#include <optional>
#include <string>
#include <variant>
#include <vector>
