#include "settings/warning.h"

#include "base/screen.h"
#include "settings/trans.h"

namespace reader {

Task<> warn(QString text, QString path)
{
    co_await Screen::shared().ask({.title = Trans::tr("common_prompt"),
        .text = Trans::tr(text, {{"path", path}}),
        .answers = {{Trans::tr("common_confirm")}},
        .warning = true,
        .dismissible = false});
}

}
