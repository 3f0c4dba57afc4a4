// What the account service's JSON nests in a user. Every field may be absent; nothing here fails.
#pragma once

#include "base/json.h"

#include <QList>
#include <QStringList>

#include <optional>

namespace reader {

// A new member also needs its line in the `eachField` for this type, or it stays absent after
// reading and is missing from the JSON. The same holds for the other records here.
struct Role {
    std::optional<QString> owner;
    std::optional<QString> name;
    std::optional<QString> createdTime;
    std::optional<QString> displayName;
    std::optional<QString> description;
    // Has three states. Testing the optional itself asks only whether the key was there, so a
    // present false passes that test; look at the value as well.
    std::optional<bool> isEnabled;
    std::optional<QStringList> users;
    std::optional<QStringList> roles;
    std::optional<QStringList> domains;
    std::optional<QStringList> groups;

    // The templates for fields rely on this name and on `toJson`, so a record can itself be a
    // field or a list element of another.
    static Role fromJson(const Json& map);
    Json toJson() const;
};

// Repeats all the members of `Role` without a common base, so a change to those may have to be
// made in both.
struct Permission {
    std::optional<QString> owner;
    std::optional<QString> name;
    std::optional<QString> createdTime;
    std::optional<QString> displayName;
    std::optional<QString> description;
    std::optional<QString> resourceType;
    std::optional<QString> model;
    std::optional<QString> adapter;
    // Plain text rather than an enumeration, so a value that this program doesn't know survives
    // reading and writing.
    std::optional<QString> effect;
    std::optional<QString> state;
    std::optional<QString> submitter;
    std::optional<QString> approver;
    std::optional<QString> approveTime;
    std::optional<bool> isEnabled;
    std::optional<QStringList> users;
    std::optional<QStringList> roles;
    std::optional<QStringList> domains;
    std::optional<QStringList> groups;
    std::optional<QStringList> resources;
    std::optional<QStringList> actions;

    static Permission fromJson(const Json& map);
    Json toJson() const;
};

struct MfaProps {
    std::optional<QString> mfaType;
    std::optional<bool> enabled;
    std::optional<bool> isPreferred;
    // Absent is not the same as 0, which is a value and is written.
    std::optional<qint64> mfaRememberInHours;
    std::optional<QString> secret;
    std::optional<QString> countryCode;
    std::optional<QString> url;
    std::optional<QStringList> recoveryCodes;

    static MfaProps fromJson(const Json& map);
    Json toJson() const;
};

struct MfaItem {
    std::optional<QString> name;
    std::optional<QString> rule;

    static MfaItem fromJson(const Json& map);
    Json toJson() const;
};

struct MfaAccount {
    std::optional<QString> accountName;
    std::optional<QString> issuer;
    std::optional<QString> secretKey;
    std::optional<QString> origin;

    static MfaAccount fromJson(const Json& map);
    Json toJson() const;
};

struct ManagedAccount {
    std::optional<QString> application;
    std::optional<QString> username;
    std::optional<QString> password;
    std::optional<QString> signinUrl;

    static ManagedAccount fromJson(const Json& map);
    Json toJson() const;
};

struct FaceId {
    std::optional<QString> name;
    // The JSON key is "ImageUrl", the only one here that differs from its member's name.
    std::optional<QString> imageUrl;
    // Elements that are no numbers are skipped, so the positions of later ones may shift.
    std::optional<QList<double>> faceIdData;

    static FaceId fromJson(const Json& map);
    Json toJson() const;
};

struct Address {
    std::optional<QString> line1;
    std::optional<QString> line2;
    std::optional<QString> city;
    std::optional<QString> state;
    std::optional<QString> region;
    // As text, "01234" keeps its leading zero.
    std::optional<QString> zipCode;
    std::optional<QString> tag;

    static Address fromJson(const Json& map);
    Json toJson() const;
};

}
