#include "model/book_old_props.h"

#include "model/book_props.h"
#include "model/json_fields.h"

namespace reader {

void BookOldProps::from0to4(BookFields& book)
{
    // The source used to be kept in place of the user's introduction, and the shelf was told by the order.
    book.bookSource = std::exchange(book.customIntro, QString());
    if (book.order > 0)
        book.shelf = true;

    // The rest stood among the reading settings.
    Json config = BookProps::config(book);
    if (config.empty())
        return;
    const auto text = [&](const char* key) { return textOf(at(config, key)).value_or(QString()); };
    book.replaceRuleIds = text("replaceRuleIds");
    book.opencc = text("opencc");
    book.renamed = at(config, "renamed") == true;
    book.order = at(config, "pin") == true ? 1 : 0;
    book.theme = text("theme");
    book.createTime = jsonFields::looseNumber(config, "createTime");
    book.ttsDices = toText(toJson(BookProps::ttsDice(text("ttsDice"))));
    book.usedDice = text("usedDice");
    for (const char* key :
        {"replaceRuleIds", "opencc", "renamed", "pin", "visited", "theme", "createTime", "ttsDice", "usedDice"})
        config.erase(key);
    book.readConfig = toText(config);
}

}
