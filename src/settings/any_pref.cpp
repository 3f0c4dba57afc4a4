#include "settings/any_pref.h"

namespace reader {

std::vector<const AnyPref*>& AnyPref::list()
{
    static std::vector<const AnyPref*> list;
    return list;
}

}
