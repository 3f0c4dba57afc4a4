// Brings up what the program brings up before its window, for tests, benchmarks and pictures: with the pages of all
// libraries that they link to.
#pragma once

#include "script/js_engine.h"
#include "settings/folder.h"
#include "settings/prefs.h"
#include "support/outcome.h"

#if __has_include("speech/tts_provider_ext.h")
#include "speech/tts_provider_ext.h"
#endif
#if __has_include("ui/web/browser.h")
#include "ui/web/browser.h"
#endif
#if __has_include("screens/pages.h")
#include "screens/pages.h"
#endif
#if __has_include("reader/pages.h")
#include "reader/pages.h"
#endif

namespace reader {

// Once in each process.
inline void startProgram()
{
#if __has_include("ui/web/browser.h")
    // Tests often run as root, or in a container: there the browser engine does without its sandbox.
    if (!Browser::hasSandbox())
        qputenv("QTWEBENGINE_DISABLE_SANDBOX", "1");
#endif
    FsEntities::initDirs();
    await(Prefs::setup());
    JsEngine::loadPresetJs();
#if __has_include("speech/tts_provider_ext.h")
    TtsProviderExt::setup();
#endif
#if __has_include("screens/pages.h")
    addScreens();
#endif
#if __has_include("reader/pages.h")
    addReaderPages();
#endif
}

}
