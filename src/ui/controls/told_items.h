// What screen readers are told where `Accessible` in QML doesn't reach: of PressAreas the role and the choice that these name
// themselves, since their template knows buttons and check boxes alone; of lists, only the rows that they show, and not the cells
// that they keep for others. A list says `Accessible.role: Accessible.List` for it. An item with a role and a property `silent`
// is told without what is in it while that is true.
#pragma once

namespace reader::toldItems {

// Once, before the first window.
void install();

}
