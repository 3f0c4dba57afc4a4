/*
 * Compares the name with the path of the navigator's current route.
 */
#include "ui/get_navigation_ext.h"

#include "ui/navigator.h"

namespace reader {

bool GetNavigationExt::isRoute(const QString& name) { return RouteName::path(Navigator::shared().current()) == name; }

}
