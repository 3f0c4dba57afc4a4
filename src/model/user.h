// The signed-in user, as the account service describes it. Holds secrets: never log it.
#pragma once

#include "model/account_records.h"
#include "model/text_map.h"

namespace reader {

// Every field may be absent. Numbers and flags arrive as texts unless declared otherwise.
struct User {
    // CasdoorService takes a record for a signed-in user only if both id and owner are present and
    // not empty. For requests it joins owner and name with a slash: owner "a" and name "b" give
    // "a/b".
    std::optional<QString> owner, name, id, createdTime, updatedTime, deletedTime, displayName, firstName, lastName, realName,
        avatar, avatarType, permanentAvatar, email, phone, countryCode, region, location;
    // Plain texts, unlike addresses further down, which holds structured records.
    std::optional<QStringList> address;
    std::optional<QString> affiliation, title, idCard, idCardType, homepage, bio, tag, type, language, gender, birthday,
        education;

    // These flags are texts, so a present "false" still makes the optional itself test true.
    // Compare the text, not the optional.
    std::optional<QString> score, karma, ranking, isDefaultAvatar, isOnline, isAdmin, isForbidden, isDeleted, isVerified;

    // The accessToken here is not the one that CasdoorService sends: requests take theirs from
    // PrefsSystem.
    std::optional<QString> createdIp, lastSigninTime, lastSigninIp, lastSigninWrongTime, lastChangePasswordTime, passwordType,
        passwordSalt, password, hash, preHash, accessToken, accessKey, accessSecret, originalToken, originalRefreshToken,
        registerType, registerSource, loginSource, externalId, invitation, invitationCode, signupApplication, preferredMfaType,
        recoveryCode, totpSecret;
    // Three states: absent, false and true. Testing the optional only tells whether the service
    // sent a value, so use value_or(false) where absent should count as no.
    std::optional<bool> emailVerified;
    std::optional<bool> needUpdatePassword;
    std::optional<qint64> signinWrongTimes;

    // An absent list and a present but empty one are different values, here and in the lists
    // below.
    std::optional<QStringList> groups;
    std::optional<QStringList> recoveryCodes;
    std::optional<TextMap> properties;
    std::optional<QList<FaceId>> faceIds;
    std::optional<QList<ManagedAccount>> managedAccounts;
    std::optional<QList<MfaAccount>> mfaAccounts;
    std::optional<QList<MfaItem>> mfaItems;
    std::optional<QList<MfaProps>> multiFactorAuths;
    std::optional<QList<Permission>> permissions;
    std::optional<QList<Role>> roles;
    std::optional<QList<Address>> addresses;

    // The user's ids at other services.
    std::optional<QString> github, google, facebook, wechat, qq, weibo, linkedin, dingtalk, lark, gitlab, apple, discord, douyin,
        instagram, kakao, line, microsoftonline, naver, slack, steam, tiktok, twitter, vk, yahoo, amazon, bitbucket, box, dropbox,
        gitea, gitee, heroku, okta, onedrive, patreon, paypal, salesforce, shopify, spotify, stripe, tumblr, twitch, uber, wecom,
        zoom, custom, custom1, custom2, custom3, custom4, custom5, custom6, custom7, custom8, custom9, custom10, kwai, bilibili,
        ldap;

    // Read, but not written.
    std::optional<QString> mfaPhoneEnabled, mfaEmailEnabled, mfaPushEnabled, mfaPushProvider, mfaPushReceiver, mfaRadiusEnabled,
        mfaRadiusProvider, mfaRadiusUsername, mfaRememberDeadline, balance, balanceCredit, balanceCurrency, currency, ipWhitelist;
    std::optional<QString> adfs, azuread, azureadb2c, baidu, alipay, casdoor, infoflow, cloudfoundry, dailymotion, deezer,
        digitalocean, eveonline, fitbit, influxcloud, intercom, lastfm, mailru, meetup, nextcloud, oura, soundcloud, strava,
        typetalk, wepay, xero, yammer, yandex, battlenet;

    // Takes what has the right type from any JSON; never fails.
    static User fromJson(const Json& map);
    // CasdoorService keeps this JSON in the preferences and reads it back with fromJson(), so a
    // field survives only if both use the same key. It is also the body of the request that
    // deletes the account.
    Json toJson() const;
};

}
