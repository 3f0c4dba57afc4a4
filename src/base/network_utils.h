// How the links that pages and rules give become whole addresses.
#pragma once

#include "base/uri.h"

namespace reader::NetworkUtils {

// Scheme and host of an http or https address, with the port if it has one.
std::optional<QString> getBaseUrl(const QString& url);
QString getSubDomain(const QString& url);

// The link as seen from the base, whose text counts up to its first comma. An empty base leaves the link as it is.
QString getAbsoluteURL(const QString& base, const QString& relative, bool decode = true);
QString getAbsoluteURLFromUri(const std::optional<Uri>& base, const QString& relative);

}
