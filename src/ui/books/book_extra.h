// What happens when a book, or what is advertised in its place, is pressed.
#pragma once

#include "model/book.h"

#include <functional>

namespace reader {

// Opens the link with the program that the desktop has for it, else in the program's own web page. False when neither can:
// the user has been told.
Task<bool> openLinkUrl(QString link);

// In the program's own web page, or with the desktop's browser while there is none. Nothing for no address.
void openWeb(const QString& url, const QString& title);

namespace BookExtra {
// Opens the book, or does something else with it.
void toReadOrAction(const BookPtr& book, const std::function<void(const BookPtr&)>& action = {});
}

namespace TaobaokeGoodsExt {
Task<> openLink(TaobaokeGoods goods);
}

}
