/*
 * Converts the records nested in a user from and to JSON. Each record type has one `eachField`
 * overload that pairs the JSON keys with pointers to members. `readAccountRecord` and
 * `writeAccountRecord` both walk that list, so the two directions can't disagree about a key. Each
 * overload stands ahead of the `fromJson` and `toJson` that rely on it.
 */
#include "model/account_records.h"

#include "model/account_fields.h"

namespace reader {

// The unnamed pointer only selects the overload for the type; nothing is read through it. A member
// that isn't listed is neither read nor written.
template <typename Visit> static void eachField(const Role*, const Visit& visit)
{
    visit("owner", &Role::owner);
    visit("name", &Role::name);
    visit("createdTime", &Role::createdTime);
    visit("displayName", &Role::displayName);
    visit("description", &Role::description);
    visit("isEnabled", &Role::isEnabled);
    // `QStringList` is a `QList<QString>`, so these members take the list overload of `readField`.
    visit("users", &Role::users);
    visit("roles", &Role::roles);
    visit("domains", &Role::domains);
    visit("groups", &Role::groups);
}

// From {"name": "admin", "isEnabled": 1} this sets `name` alone, because 1 is no boolean.
Role Role::fromJson(const Json& map) { return readAccountRecord<Role>(map); }
Json Role::toJson() const { return writeAccountRecord(*this); }

template <typename Visit> static void eachField(const Permission*, const Visit& visit)
{
    visit("owner", &Permission::owner);
    visit("name", &Permission::name);
    visit("createdTime", &Permission::createdTime);
    visit("displayName", &Permission::displayName);
    visit("description", &Permission::description);
    visit("resourceType", &Permission::resourceType);
    visit("model", &Permission::model);
    visit("adapter", &Permission::adapter);
    visit("effect", &Permission::effect);
    visit("state", &Permission::state);
    visit("submitter", &Permission::submitter);
    visit("approver", &Permission::approver);
    // Times stay the text that came; nothing parses or checks them.
    visit("approveTime", &Permission::approveTime);
    visit("isEnabled", &Permission::isEnabled);
    visit("users", &Permission::users);
    visit("roles", &Permission::roles);
    visit("domains", &Permission::domains);
    visit("groups", &Permission::groups);
    visit("resources", &Permission::resources);
    visit("actions", &Permission::actions);
}

Permission Permission::fromJson(const Json& map) { return readAccountRecord<Permission>(map); }
// Keys that the list doesn't name are lost when a record is read and written back.
Json Permission::toJson() const { return writeAccountRecord(*this); }

template <typename Visit> static void eachField(const MfaProps*, const Visit& visit)
{
    visit("mfaType", &MfaProps::mfaType);
    visit("enabled", &MfaProps::enabled);
    visit("isPreferred", &MfaProps::isPreferred);
    // Only a JSON integer is taken: 12 is read, while 12.5 leaves the field absent.
    visit("mfaRememberInHours", &MfaProps::mfaRememberInHours);
    visit("secret", &MfaProps::secret);
    visit("countryCode", &MfaProps::countryCode);
    visit("url", &MfaProps::url);
    // An empty list counts as present and is written as [], whereas an absent one leaves no key.
    visit("recoveryCodes", &MfaProps::recoveryCodes);
}

MfaProps MfaProps::fromJson(const Json& map) { return readAccountRecord<MfaProps>(map); }
Json MfaProps::toJson() const { return writeAccountRecord(*this); }

template <typename Visit> static void eachField(const MfaItem*, const Visit& visit)
{
    visit("name", &MfaItem::name);
    visit("rule", &MfaItem::rule);
}

MfaItem MfaItem::fromJson(const Json& map) { return readAccountRecord<MfaItem>(map); }
// With both fields absent this gives an empty object, not null.
Json MfaItem::toJson() const { return writeAccountRecord(*this); }

template <typename Visit> static void eachField(const MfaAccount*, const Visit& visit)
{
    visit("accountName", &MfaAccount::accountName);
    visit("issuer", &MfaAccount::issuer);
    visit("secretKey", &MfaAccount::secretKey);
    visit("origin", &MfaAccount::origin);
}

MfaAccount MfaAccount::fromJson(const Json& map) { return readAccountRecord<MfaAccount>(map); }
// Writing tests each optional for presence only, so an empty text is still written.
Json MfaAccount::toJson() const { return writeAccountRecord(*this); }

template <typename Visit> static void eachField(const ManagedAccount*, const Visit& visit)
{
    visit("application", &ManagedAccount::application);
    visit("username", &ManagedAccount::username);
    visit("password", &ManagedAccount::password);
    visit("signinUrl", &ManagedAccount::signinUrl);
}

ManagedAccount ManagedAccount::fromJson(const Json& map) { return readAccountRecord<ManagedAccount>(map); }
Json ManagedAccount::toJson() const { return writeAccountRecord(*this); }

template <typename Visit> static void eachField(const FaceId*, const Visit& visit)
{
    visit("name", &FaceId::name);
    // This key has a capital letter, unlike the member; both reading and writing use this
    // spelling.
    visit("ImageUrl", &FaceId::imageUrl);
    // Whole numbers are taken as reals and other elements dropped: [0.5, "x", 1] becomes 0.5 and
    // 1.0.
    visit("faceIdData", &FaceId::faceIdData);
}

FaceId FaceId::fromJson(const Json& map) { return readAccountRecord<FaceId>(map); }
Json FaceId::toJson() const { return writeAccountRecord(*this); }

template <typename Visit> static void eachField(const Address*, const Visit& visit)
{
    visit("line1", &Address::line1);
    visit("line2", &Address::line2);
    visit("city", &Address::city);
    visit("state", &Address::state);
    visit("region", &Address::region);
    visit("zipCode", &Address::zipCode);
    visit("tag", &Address::tag);
}

Address Address::fromJson(const Json& map) { return readAccountRecord<Address>(map); }
// The order of the visits has no effect on what a reader of the JSON finds, since fields are found
// by key.
Json Address::toJson() const { return writeAccountRecord(*this); }

}
