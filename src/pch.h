// What nearly every file of the program includes, compiled once for all libraries.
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
