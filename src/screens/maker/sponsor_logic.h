// What is advertised, as books on a shelf.
#pragma once

#include "model/book.h"
#include "model/taobaoke_goods.h"
#include "ui/navigation/logic.h"

#include <qqmlregistration.h>

namespace reader {

// Collects the advertised books once, at the start of the page. QML reads them as a constant, so
// adverts that come later do not appear in an open page.
class SponsorLogic : public Logic {
    Q_OBJECT
    QML_ELEMENT
    Q_PROPERTY(QVariantList books MEMBER m_books CONSTANT)

protected:
    void onInit() override
    {
        BookExtra::loadAdBooks();
        for (const BookPtr& book : BookExtra::adverts())
            m_books.append(QVariant::fromValue(book));
    }

private:
    QVariantList m_books;
};

}
