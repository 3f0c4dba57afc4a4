// The members of an enumeration by name and position, as preferences, records and rules store them.
// For enumerations that count from 0, with at most 64 members. A trailing underscore, which keeps a member
// apart from a C++ keyword, is not part of its name.
#pragma once

#include <QList>
#include <QString>
#include <QStringView>

#include <array>
#include <concepts>
#include <optional>
#include <string_view>
#include <utility>

namespace reader {

namespace detail {
template <auto V> constexpr std::string_view enumMember()
{
    // Clang writes "… [V = reader::FlipMode::simulation]", or "[V = (reader::FlipMode)9]" for what is no member.
    std::string_view text = __PRETTY_FUNCTION__;
    text.remove_prefix(text.find("V = ") + 4);
    text.remove_suffix(1);
    if (text.empty() || text.front() == '(')
        return {};
    if (const auto colon = text.rfind(':'); colon != text.npos)
        text.remove_prefix(colon + 1);
    if (text.ends_with('_'))
        text.remove_suffix(1);
    return text;
}

template <typename E>
inline constexpr auto enumMembers = []<std::size_t... I>(std::index_sequence<I...>) {
    return std::array {enumMember<static_cast<E>(I)>()...};
}(std::make_index_sequence<64>());
}

template <typename E>
concept Enumeration = std::is_enum_v<E>;

// Empty for a value that is no member.
template <Enumeration E> QString enumName(E value)
{
    const auto index = std::size_t(value);
    const auto& members = detail::enumMembers<E>;
    return index < members.size() ? QString::fromLatin1(members[index].data(), qsizetype(members[index].size())) : QString();
}

template <Enumeration E> std::optional<E> enumFromName(QStringView name)
{
    const auto& members = detail::enumMembers<E>;
    for (std::size_t i = 0; i < members.size(); ++i) {
        if (!members[i].empty() && name == QLatin1StringView(members[i].data(), qsizetype(members[i].size())))
            return E(i);
    }
    return std::nullopt;
}

// All members in order.
template <Enumeration E> QList<E> enumValues()
{
    QList<E> values;
    const auto& members = detail::enumMembers<E>;
    for (std::size_t i = 0; i < members.size(); ++i) {
        if (!members[i].empty())
            values.append(E(i));
    }
    return values;
}

}
