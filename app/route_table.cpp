/*
 * Ties the route names to their views and hands the finished ones to the router. pages() holds the
 * whole list, and registerRoutes() goes through it once the reading types are known, passing over
 * entries without a view. A name can so be listed long before there is a page for it.
 */
#include "route_table.h"

#include "reader/qml_types.h"
#include "reader/reader3rd_logic.h"
#include "screens/book/book_info_logic.h"
#include "screens/change/change_cover_logic.h"
#include "screens/change/change_source_logic.h"
#include "screens/change/more_book_logic.h"
#include "screens/discovery/discovery_logic.h"
#include "screens/home/home_logic.h"
#include "screens/search/more_result_logic.h"
#include "screens/search/result_logic.h"
#include "screens/search/search_logic.h"
#include "screens/shelf/shelf_logic.h"

namespace reader {

// The list is built at the first call and lives until the program ends, so references to its
// entries stay valid.
const QList<R::Entry>& R::pages()
{
    // Braces alone leave the page at its default, with an empty view. To bring such a page up, put
    // routes::page with its logic type and QML path in their place; a page without logic, such as
    // "/not_found", leaves the type out. Longer names are entries of their own:
    // "/mine/read_setting/font" takes nothing from "/mine/read_setting".
    static const QList<Entry> pages = {
        {"/", routes::page<HomeLogic>("Screens/HomePage.qml")},
        {"/shelf", routes::page<ShelfLogic>("Screens/ShelfPage.qml")},
        {"/mine", {}},
        {"/source", {}},
        {"/source/debug", {}},
        {"/source/choose", {}},
        {"/source/merge", {}},
        {"/source/edit", {}},
        {"/mine/rssSource", {}},
        {"/rssSource/edit", {}},
        {"/rssSort", {}},
        {"/discovery", routes::page<DiscoveryLogic>("Screens/DiscoveryPage.qml")},
        {"/result", routes::page<ResultLogic>("Screens/ResultPage.qml")},
        {"/resultMore", routes::page<MoreResultLogic>("Screens/MoreResultPage.qml")},
        {"/search", routes::page<SearchLogic>("Screens/SearchPage.qml")},
        {"/mine/imageCropper", {}},
        {"/web", {}},
        {"/markdown", {}},
        {"/qr", {}},
        {"/selectImage", {}},
        {"/wlan", {}},
        {"/mine/entries", {}},
        {"/mine/read_setting", {}},
        {"/mine/avatar", {}},
        {"/mine/read_setting/font", {}},
        {"/mine/image", {}},
        {"/defaultCover", {}},
        {"/mine/app_icon", {}},
        {"/mine/read_setting/tap_area", {}},
        {"/mine/search_setting", {}},
        {"/mine/system_setting", {}},
        {"/mine/language", {}},
        {"/mine/read_history", {}},
        {"/mine/engine", {}},
        {"/mine/interceptor", {}},
        {"/mine/replaceRule", {}},
        {"/mine/txtTocRule", {}},
        {"/mine/favorite", {}},
        {"/mine/history", {}},
        {"/mine/download", {}},
        {"/mine/cacheBook", {}},
        {"/mine/user", {}},
        {"/mine/user/realname", {}},
        {"/mine/user/deactivate", {}},
        {"/mine/ruleEdit", {}},
        {"/mine/txtTocRuleEdit", {}},
        {"/mine/readDuration", {}},
        {"/mine/readBooks", {}},
        {"/mine/readHeatmap", {}},
        {"/mine/readBook", {}},
        {"/mine/backup", {}},
        {"/mine/sponsor", {}},
        {"/mine/notice", {}},
        {"/mine/about", {}},
        {"/mine/changeLog", {}},
        {"/mine/feedback", {}},
        {"/mine/storage", {}},
        {"/read3rd", routes::page<Reader3rdLogic>("Reading/Reader3rdPage.qml")},
        {"/change", routes::page<ChangeSourceLogic>("Screens/ChangeSourcePage.qml")},
        {"/changeMore", routes::page<MoreBookLogic>("Screens/MoreBookPage.qml")},
        {"/changeCover", routes::page<ChangeCoverLogic>("Screens/ChangeCoverPage.qml")},
        {"/book", routes::page<BookInfoLogic>("Screens/BookInfoPage.qml")},
        {"/speech", {}},
        {"/speech/role", {}},
        {"/speech/voice", {}},
        {"/not_found", routes::page("Ui/ErrorPage.qml")},
    };
    return pages;
}

// Nothing here remembers an earlier call, so a second one would add the same pages again.
void registerRoutes()
{
    // QML looks types up when a view loads, so they have to be there before a route can lead to
    // one.
    registerReadingTypes();
    for (const R::Entry& entry : R::pages()) {
        // Of "/shelf" and "/mine", only the first is added.
        if (!entry.page.view.isEmpty())
            routes::add(entry.name, entry.page);
    }
}

}
