// The account service. Without these settings nobody can sign in.
#pragma once

#include "settings/folder.h"
#include "settings/prefs.h"

namespace reader::PrefsAccount {

// Apart from the data root: a backup that came from elsewhere mustn't choose who gets the tokens.
inline Box& box()
{
    static Box& box = Box::open(QStringLiteral("account_service"), FsEntities::supportPath());
    return box;
}

// Scheme, host and port.
inline const Pref<QString> endpoint {"accountEndpoint", QString(), box};
inline const Pref<QString> clientId {"accountClientId", QString(), box};
// To which page the service sends the user back after the sign-in.
inline const Pref<QString> redirectUri {"accountRedirectUri", QString(), box};

}
