// What happens when a book, or what is advertised in its place, is pressed.
#pragma once

#include "model/book.h"

#include <functional>

namespace reader {

namespace BookExtra {
// Opens the book, or does something else with it.
void toReadOrAction(const BookPtr& book, const std::function<void(const BookPtr&)>& action = {});
}

namespace TaobaokeGoodsExt {
Task<> openLink(TaobaokeGoods goods);
}

}
