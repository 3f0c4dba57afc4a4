/*
 * Supplies the shop items and wraps them as books, so that they can stand in book lists. The
 * presets build the items, loadAdBooks turns the banners into books and puts them into the shared
 * list behind adverts(), and splashAd makes one book from the splash list by the clock. The texts
 * are looked up when an item is built, so books already in the list keep their language until the
 * next load.
 */
#include "model/taobaoke_goods.h"

#include "model/book.h"
#include "settings/prefs_other.h"
#include "settings/trans.h"

#include <QTime>

namespace reader {

namespace {

QList<BookPtr> adBooks(const QList<TaobaokeGoods>& goods)
{
    QList<BookPtr> books;
    for (const TaobaokeGoods& item : goods)
        books.append(item.toAdBook());
    return books;
}

// The id "1" leads to the text key "sponsor_goods1_name" and the picture
// "assets/image/goods_1.png". The values follow the order of the members, so the hint lands in
// leafCategory.
TaobaokeGoods shop(const QString& id, const QString& link)
{
    const auto text = [&](const char* what) { return Trans::tr(QStringLiteral("sponsor_goods%1_%2").arg(id, what)); };
    // The link is passed on as it is: QString::arg would take a "%9" within its escapes for a
    // place marker.
    return {id, text("name"), QStringLiteral("assets/image/goods_%1.png").arg(id), text("detail"), text("hint"), link};
}

}

Json TaobaokeGoods::toJson() const
{
    const auto json = [](const std::optional<QString>& text) { return text ? Json(*text) : Json(); };
    Json map {{"id", json(id)}, {"name", json(name)}, {"image", json(image)}, {"detail", json(detail)}, {"shop", nullptr},
        {"category", nullptr}, {"leaf_category", json(leafCategory)}};
    for (const char* key : {"discount_price", "promotional_price", "commission_rate", "commission", "brand", "monthly_sale",
             "coupon_total", "coupon_remain", "coupon_price", "coupon_start_time", "coupon_end_time", "coupon_link",
             "coupon_word", "coupon_short_link", "taobaoke_short_link", "taobaoke_link", "taobao_word", "product_activity",
             "official_activity", "activity_price", "activity_rate", "activity_start_time"})
        map[key] = nullptr;
    // Has to follow the loop, which sets this same key to null.
    map["taobaoke_link"] = json(taobaokeLink);
    return map;
}

QString TaobaokeGoods::cover() const
{
    // A link such as "//host/a.png" has no scheme and gets https; an item without a picture gives
    // an empty text.
    const QString picture = image.value_or(QString());
    return picture.startsWith(QStringLiteral("//")) ? "https:" + picture : picture;
}

BookPtr TaobaokeGoods::toAdBook() const
{
    const auto book = std::make_shared<Book>(BookFields {.bookUrl = taobaokeLink.value_or(QString())});
    // The book owns a copy, so it outlives the item and does not see later changes to it.
    book->goods = std::make_shared<const TaobaokeGoods>(*this);
    return book;
}

TaobaokeGoods TaobaokeGoodsPresets::goods_1()
{
    return shop("1", "taobao://s.taobao.com/search?tab=shop&q=%E9%9D%92%E7%A6%BE%E5%B8%83%E8%A1%A3");
}

TaobaokeGoods TaobaokeGoodsPresets::goods_2()
{
    return shop("2", "taobao://s.taobao.com/search?tab=shop&q=%E5%8D%97%E5%B1%B1%E8%A1%8C%E8%A3%85");
}

// Has no texts and no picture, so cover() and intro() are empty for it. The address is asked for
// anew at each call.
TaobaokeGoods TaobaokeGoodsPresets::goods_4() { return {.id = "4", .taobaokeLink = PrefsOther::advertPage()}; }

TaobaokeGoods TaobaokeGoodsPresets::goods_5()
{
    return shop("5", "weixin://mini?appid=wx0000000000000000&username=gh_000000000000&path=pages%2Findex%2Findex");
}

QList<TaobaokeGoods> TaobaokeGoodsPresets::banners() { return {goods_1(), goods_2(), goods_5()}; }

QList<TaobaokeGoods> TaobaokeGoodsPresets::splashes() { return {goods_4(), goods_1(), goods_4(), goods_2(), goods_4()}; }

QList<TaobaokeGoods> TaobaokeGoodsNetwork::loadGoods() { return TaobaokeGoodsPresets::banners(); }

QList<BookPtr>& BookExtra::adverts()
{
    // Made at the first call and then shared: callers get the list itself, and loadAdBooks
    // replaces its whole content.
    static QList<BookPtr> books;
    return books;
}

void BookExtra::loadAdBooks() { adverts() = adBooks(TaobaokeGoodsNetwork::loadGoods()); }

BookPtr BookExtra::splashAd()
{
    const auto goods = TaobaokeGoodsPresets::splashes();
    // With five entries, minute 7 gives index 2, which is goods_4, and minute 8 gives index 3,
    // goods_2. Over an hour goods_4 has 36 of the 60 minutes.
    return goods[QTime::currentTime().minute() % goods.size()].toAdBook();
}

}
