// Hands the sounds of the cache folder to the player, over HTTP on this computer. A request makes nothing: what isn't there
// already is not found, so that no page in a browser can have the user's voices speak.
#pragma once

#include <QString>

namespace reader::AudioProxy {

// The address of a sound that is there. The first call begins to listen. Throws Error.
QString urlOf(const QString& name);

}
