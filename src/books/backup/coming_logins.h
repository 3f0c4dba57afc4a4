// A library from elsewhere brings logins: cookies of sites, accounts of net disks and speech services, headers of sources. They
// may be somebody else's, who would then see what the user does there.
#pragma once

#include "base/task.h"

#include <QString>

namespace reader::ComingLogins {

// Asks about those that aren't the same here, by their names. Without a yes those here stay, and the others are left out. Those
// here of which no other comes stay in any case. The files are checked, and nobody uses them yet. True after a yes. The user's
// own come without a question.
Task<bool> ask(QString files, bool areOwn = false);

// Adds the cookies here of those sites of which none come. For the pool, while nobody uses the cookies.
void keepOtherSites(const QString& files);

}
