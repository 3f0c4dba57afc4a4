// Addresses as text: nothing is encoded or folded on the way, because they are keys of the library.

const PARTS = /^(?:([a-z][a-z0-9+.-]*):)?(?:\/\/([^/?#]*))?([^?#]*)(\?[^#]*)?/i;

function withoutDots(path) {
  const kept = [];
  const pieces = path.split("/");
  pieces.forEach((piece, i) => {
    if (piece === "..") {
      if (kept.length > 1) kept.pop();
    } else if (piece !== ".") {
      kept.push(piece);
    }
    if ((piece === "." || piece === "..") && i === pieces.length - 1) kept.push("");
  });
  return kept.join("/");
}

// The link as seen from the base, without its fragment; empty for what isn't on the web.
export function resolve(base, link) {
  const text = String(link || "")
    .replace(/[\t\r\n]/g, "")
    .trim();
  if (!text || text[0] === "#") return "";
  const [, scheme, host, path, query = ""] = PARTS.exec(text);
  const from = PARTS.exec(base);
  const protocol = (scheme || from[1] || "").toLowerCase();
  if (protocol !== "http" && protocol !== "https") return "";
  if (host !== undefined) return host ? protocol + "://" + host + withoutDots(path) + query : "";
  if (scheme) return "";
  const start = protocol + "://" + from[2];
  if (!path) return start + from[3] + (query || from[4] || "");
  if (path[0] === "/") return start + withoutDots(path) + query;
  return start + withoutDots(from[3].slice(0, from[3].lastIndexOf("/") + 1).replace(/^$/, "/") + path) + query;
}

const EXTENSION = /\.(?:s?html?|php|aspx?|jsp)$/i;

// Host, folders, file and arguments. With `isWhole` the file's name is complete: "/5" and "/5.html" are two pages.
function split(address, isWhole) {
  const [, , host = "", path = "", query = ""] = PARTS.exec(address);
  const parts = [host.toLowerCase(), ...path.split("/").filter((piece) => piece && !/^index\.\w+$/i.test(piece))];
  const last = parts.length - 1;
  if (last && !isWhole) parts[last] = parts[last].replace(EXTENSION, "");
  return query.length > 1 ? parts.concat(query.slice(1).split("&")) : parts;
}

export const partsOf = (address) => split(address, false);
export const keyOf = (address) => split(address, true).join("/");
export const isSame = (address, other) => keyOf(address) === keyOf(other);

// The number of a page that an address ends with, and what stands before it.
function numbered(address) {
  const parts = partsOf(address);
  const argument = parts.findIndex((part) => /^(?:page|pageno|pagenum|page_num|p|pn|pg)=\d+$/i.test(part));
  if (argument > 0) {
    const [[part]] = [parts.splice(argument, 1)];
    return { stem: parts.join("/"), number: Number(part.split("=")[1]), how: "argument" };
  }
  const found = /^(.+?)([_\-/])(?:p|page[_-]?)?(\d{1,3})$/i.exec(parts.join("/"));
  return found && !/(?:^|[/_-])(?:chapter|chap|ch|episode|ep)$/i.test(found[1]) ? { stem: found[1], number: Number(found[3]), how: found[2] } : null;
}

export const pageNumber = (address) => (numbered(address) || { number: 1 }).number;

// Whether two addresses look like pages of one thing: "5.html" and "5_2.html", or "?id=5" and "?id=5&page=2".
export function arePages(address, other) {
  const [a, b] = [numbered(address), numbered(other)];
  const [wholeA, wholeB] = [partsOf(address).join("/"), partsOf(other).join("/")];
  if (wholeA === wholeB) return false;
  // "/5/2" may as well be the second chapter of book 5: there only the step from "/5" tells.
  if (b && b.stem === wholeA && b.number < 100) return true;
  if (a && a.stem === wholeB && a.how !== "/") return true;
  return Boolean(a && b && a.stem === b.stem && a.how === b.how && a.how !== "/" && Math.abs(a.number - b.number) === 1);
}
