/*
 * Asks through the shared screen with one confirming answer, and finishes when the question has
 * been answered.
 */
#include "settings/warning.h"

#include "base/screen.h"

namespace reader {

Task<> warn(QString text, Trans::Parameters parameters)
{
    co_await Screen::shared().ask({.title = Trans::tr("common_prompt"),
        .text = Trans::tr(text, parameters),
        .answers = {{Trans::tr("common_confirm")}},
        .warning = true,
        .dismissible = false});
}

}
