// How members that are neither text nor number are kept in their columns: fromSql reads the column's text, toSql
// gives it.
#pragma once

#include "base/enum_names.h"
#include "base/json.h"
#include "model/down_status.h"
#include "model/tts_api.h"

#include <QList>

#include <memory>

namespace reader {

struct DiscoveryChild;
struct RuleBookInfo;
struct RuleContent;
struct RuleReview;
struct RuleSearch;
struct RuleToc;

namespace detail {
// Throws unless the text holds a JSON value of this kind.
Json columnJson(const QString& text, Json::value_t kind);
}

// A name that this build doesn't know, such as a newer build's, reads as the fallback.
template <auto Fallback> struct CompatibleEnumNameConverter {
    using E = decltype(Fallback);
    static E fromSql(const QString& name) { return enumFromName<E>(name).value_or(Fallback); }
    static QString toSql(E value) { return enumName(value); }
};
using DownStatusConverter = CompatibleEnumNameConverter<DownStatus::failed>;
using TtsApiConverter = CompatibleEnumNameConverter<TtsApi::system>;

// The empty text reads as a group without rules. Text that is no JSON object fails the reading of its row.
template <typename Group> struct RuleGroupConverter {
    static Group fromSql(const QString& text)
    {
        return text.isEmpty() ? Group() : Group::fromJson(detail::columnJson(text, Json::value_t::object));
    }
    static QString toSql(const Group& group) { return group.toString(); }
};
using RuleSearchConverter = RuleGroupConverter<RuleSearch>;
using RuleBookInfoConverter = RuleGroupConverter<RuleBookInfo>;
using RuleTocConverter = RuleGroupConverter<RuleToc>;
using RuleContentConverter = RuleGroupConverter<RuleContent>;
using RuleReviewConverter = RuleGroupConverter<RuleReview>;

struct DiscoveryChildConverter {
    static QList<std::shared_ptr<DiscoveryChild>> fromSql(const QString& text);
    static QString toSql(const QList<std::shared_ptr<DiscoveryChild>>& children);
};

}
