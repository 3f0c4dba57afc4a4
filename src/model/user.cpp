#include "model/user.h"

#include "model/account_fields.h"

namespace reader {

namespace {

struct Text {
    const char* key;
    std::optional<QString> User::* member;
};

// In the order of the JSON, in which other kinds of field stand between them.
constexpr Text kName[] = {{"owner", &User::owner}, {"name", &User::name}, {"id", &User::id}, {"createdTime", &User::createdTime},
    {"updatedTime", &User::updatedTime}, {"deletedTime", &User::deletedTime}, {"displayName", &User::displayName},
    {"firstName", &User::firstName}, {"lastName", &User::lastName}, {"realName", &User::realName}, {"avatar", &User::avatar},
    {"avatarType", &User::avatarType}, {"permanentAvatar", &User::permanentAvatar}, {"email", &User::email},
    {"phone", &User::phone}, {"countryCode", &User::countryCode}, {"region", &User::region}, {"location", &User::location}};
constexpr Text kPerson[] = {{"affiliation", &User::affiliation}, {"title", &User::title}, {"idCard", &User::idCard},
    {"idCardType", &User::idCardType}, {"homepage", &User::homepage}, {"bio", &User::bio}, {"tag", &User::tag},
    {"type", &User::type}, {"language", &User::language}, {"gender", &User::gender}, {"birthday", &User::birthday},
    {"education", &User::education}, {"score", &User::score}, {"karma", &User::karma}, {"ranking", &User::ranking},
    {"isDefaultAvatar", &User::isDefaultAvatar}, {"isOnline", &User::isOnline}, {"isAdmin", &User::isAdmin},
    {"isForbidden", &User::isForbidden}, {"isDeleted", &User::isDeleted}, {"isVerified", &User::isVerified},
    {"createdIp", &User::createdIp}, {"lastSigninTime", &User::lastSigninTime}, {"lastSigninIp", &User::lastSigninIp},
    {"lastSigninWrongTime", &User::lastSigninWrongTime}, {"lastChangePasswordTime", &User::lastChangePasswordTime},
    {"passwordType", &User::passwordType}, {"passwordSalt", &User::passwordSalt}, {"password", &User::password},
    {"hash", &User::hash}, {"preHash", &User::preHash}, {"accessToken", &User::accessToken}, {"accessKey", &User::accessKey},
    {"accessSecret", &User::accessSecret}, {"originalToken", &User::originalToken},
    {"originalRefreshToken", &User::originalRefreshToken}, {"registerType", &User::registerType},
    {"registerSource", &User::registerSource}, {"loginSource", &User::loginSource}, {"externalId", &User::externalId},
    {"invitation", &User::invitation}, {"invitationCode", &User::invitationCode}, {"signupApplication", &User::signupApplication},
    {"preferredMfaType", &User::preferredMfaType}, {"recoveryCode", &User::recoveryCode}, {"totpSecret", &User::totpSecret}};
constexpr Text kProviders[] = {{"github", &User::github}, {"google", &User::google}, {"facebook", &User::facebook},
    {"wechat", &User::wechat}, {"qq", &User::qq}, {"weibo", &User::weibo}, {"linkedin", &User::linkedin},
    {"dingtalk", &User::dingtalk}, {"lark", &User::lark}, {"gitlab", &User::gitlab}, {"apple", &User::apple},
    {"discord", &User::discord}, {"douyin", &User::douyin}, {"instagram", &User::instagram}, {"kakao", &User::kakao},
    {"line", &User::line}, {"microsoftonline", &User::microsoftonline}, {"naver", &User::naver}, {"slack", &User::slack},
    {"steam", &User::steam}, {"tiktok", &User::tiktok}, {"twitter", &User::twitter}, {"vk", &User::vk}, {"yahoo", &User::yahoo},
    {"amazon", &User::amazon}, {"bitbucket", &User::bitbucket}, {"box", &User::box}, {"dropbox", &User::dropbox},
    {"gitea", &User::gitea}, {"gitee", &User::gitee}, {"heroku", &User::heroku}, {"okta", &User::okta},
    {"onedrive", &User::onedrive}, {"patreon", &User::patreon}, {"paypal", &User::paypal}, {"salesforce", &User::salesforce},
    {"shopify", &User::shopify}, {"spotify", &User::spotify}, {"stripe", &User::stripe}, {"tumblr", &User::tumblr},
    {"twitch", &User::twitch}, {"uber", &User::uber}, {"wecom", &User::wecom}, {"zoom", &User::zoom}, {"custom", &User::custom},
    {"custom1", &User::custom1}, {"custom2", &User::custom2}, {"custom3", &User::custom3}, {"custom4", &User::custom4},
    {"custom5", &User::custom5}, {"custom6", &User::custom6}, {"custom7", &User::custom7}, {"custom8", &User::custom8},
    {"custom9", &User::custom9}, {"custom10", &User::custom10}, {"kwai", &User::kwai}, {"bilibili", &User::bilibili},
    {"ldap", &User::ldap}};
constexpr Text kOnlyRead[] = {{"mfaPhoneEnabled", &User::mfaPhoneEnabled}, {"mfaEmailEnabled", &User::mfaEmailEnabled},
    {"mfaPushEnabled", &User::mfaPushEnabled}, {"mfaPushProvider", &User::mfaPushProvider},
    {"mfaPushReceiver", &User::mfaPushReceiver}, {"mfaRadiusEnabled", &User::mfaRadiusEnabled},
    {"mfaRadiusProvider", &User::mfaRadiusProvider}, {"mfaRadiusUsername", &User::mfaRadiusUsername},
    {"mfaRememberDeadline", &User::mfaRememberDeadline}, {"balance", &User::balance}, {"balanceCredit", &User::balanceCredit},
    {"balanceCurrency", &User::balanceCurrency}, {"currency", &User::currency}, {"ipWhitelist", &User::ipWhitelist},
    {"adfs", &User::adfs}, {"azuread", &User::azuread}, {"azureadb2c", &User::azureadb2c}, {"baidu", &User::baidu},
    {"alipay", &User::alipay}, {"casdoor", &User::casdoor}, {"infoflow", &User::infoflow}, {"cloudfoundry", &User::cloudfoundry},
    {"dailymotion", &User::dailymotion}, {"deezer", &User::deezer}, {"digitalocean", &User::digitalocean},
    {"eveonline", &User::eveonline}, {"fitbit", &User::fitbit}, {"influxcloud", &User::influxcloud},
    {"intercom", &User::intercom}, {"lastfm", &User::lastfm}, {"mailru", &User::mailru}, {"meetup", &User::meetup},
    {"nextcloud", &User::nextcloud}, {"oura", &User::oura}, {"soundcloud", &User::soundcloud}, {"strava", &User::strava},
    {"typetalk", &User::typetalk}, {"wepay", &User::wepay}, {"xero", &User::xero}, {"yammer", &User::yammer},
    {"yandex", &User::yandex}, {"battlenet", &User::battlenet}};

}

template <typename Visit> static void eachField(const User*, const Visit& visit)
{
    const auto texts = [&](const auto& fields) {
        for (const auto& [key, member] : fields)
            visit(key, member);
    };
    texts(kName);
    visit("address", &User::address);
    texts(kPerson);
    visit("emailVerified", &User::emailVerified);
    visit("needUpdatePassword", &User::needUpdatePassword);
    visit("signinWrongTimes", &User::signinWrongTimes);
    visit("groups", &User::groups);
    visit("recoveryCodes", &User::recoveryCodes);
    visit("properties", &User::properties);
    visit("faceIds", &User::faceIds);
    visit("managedAccounts", &User::managedAccounts);
    visit("mfaAccounts", &User::mfaAccounts);
    visit("mfaItems", &User::mfaItems);
    visit("multiFactorAuths", &User::multiFactorAuths);
    visit("permissions", &User::permissions);
    visit("roles", &User::roles);
    visit("addresses", &User::addresses);
    texts(kProviders);
}

User User::fromJson(const Json& map)
{
    User user = readAccountRecord<User>(map);
    for (const auto& [key, member] : kOnlyRead)
        user.*member = textOf(at(map, key));
    return user;
}

Json User::toJson() const { return writeAccountRecord(*this); }

}
