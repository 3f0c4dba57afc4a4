// What the routes of the local server do with the library. Names and forms are those that the page and other clients know.
#pragma once

#include "server/router.h"

namespace reader {

namespace BookApiOnServer {
void addBookApi(Router& router);
}
namespace GroupApiOnServer {
void addGroupApi(Router& router);
}
namespace ReadApiOnServer {
void addReadApi(Router& router);
}
namespace FavoriteApiOnServer {
void addFavoriteApi(Router& router);
}
namespace SourceApiOnServer {
void addSourceApi(Router& router);
}

}
