// The images in a chapter's text.
#pragma once

#include "rules/media_headers.h"

#include <QList>

#include <utility>

namespace reader::StringExt {

// Addresses with the headers to ask them with. Options behind an address may compute it: their scripts come out of a
// site's text and run in an engine of their own, for a short time. For pool threads. Relative ones are those of the page at
// `baseUrl`.
QList<std::pair<QString, TextMap>> extractImageUrls(
    const QString& text, const QString& baseUrl = {}, const MediaHeaders& headers = {});

}
