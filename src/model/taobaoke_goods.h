// An item of an affiliate shop programme: a shop or a mini-program with a picture, a line about it and a link.
#pragma once

#include "base/json.h"

#include <QList>

#include <memory>
#include <optional>

namespace reader {

class Book;

struct TaobaokeGoods {
    std::optional<QString> id;
    std::optional<QString> name;
    // A picture of the program, or a link.
    std::optional<QString> image;
    std::optional<QString> detail;
    // How to find the item in its app.
    std::optional<QString> leafCategory;
    std::optional<QString> taobaokeLink;

    // Also holds the programme's other keys, as null.
    Json toJson() const;
    QString cover() const;
    QString intro() const { return detail.value_or(QString()); }
    // A book that stands for the item where books are shown.
    std::shared_ptr<Book> toAdBook() const;
};

// Their texts are in the language of the moment.
namespace TaobaokeGoodsPresets {
TaobaokeGoods goods_1();
TaobaokeGoods goods_2();
// The maker's own page.
TaobaokeGoods goods_4();
TaobaokeGoods goods_5();
QList<TaobaokeGoods> banners();
QList<TaobaokeGoods> splashes();
}

namespace TaobaokeGoodsNetwork {
QList<TaobaokeGoods> loadGoods();
}

namespace BookExtra {
// The books that stand for the items now on offer; empty until they are loaded.
QList<std::shared_ptr<Book>>& adverts();
void loadAdBooks();
// A new book for the item whose turn it is in this minute.
std::shared_ptr<Book> splashAd();
}

}
