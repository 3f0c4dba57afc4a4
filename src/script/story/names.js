// What the site calls itself, and what it calls the book: both stand in the page's title.

const SEPARATOR = /\s*[–—|_｜]\s*|\s+-\s+|\s*-\s*(?=[^\x00-\x7f])|(?<=[^\x00-\x7f])\s*-\s*/;

export const titleParts = (title) =>
  title
    .split(SEPARATOR)
    .map((part) => part.trim())
    .filter(Boolean);

const GENERIC = /^(?:首\s*[页頁]|主[页頁]|返回.*|回到?首[页頁]|home(?: ?page)?|index|[书書][库庫城架]|手机版|电脑版|<+)$/i;

// The texts that lead to the home page.
export function siteNames(page) {
  const homes = page.links.filter(
    (link) => link.parts.length === 1 && link.parts[0] === page.parts[0] && page.parts.length > 1,
  );
  const names = [page.metas["og:site_name"], page.metas["application-name"], ...homes.map((link) => link.title)];
  return [...new Set(names)].filter((name) => name && name.length > 1 && name.length < 30 && !GENERIC.test(name));
}
