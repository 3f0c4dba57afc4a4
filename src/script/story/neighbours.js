// Finds the pages and chapters beside this one, and the way back to the contents.
import { arePages, isSame, partsOf } from "./address.js";
import { isInComments } from "./text.js";
import { BOOK_PAGE, isChapter, NEIGHBOURS, TOC } from "./words.js";

// "(2/3)" behind a chapter's title: which of its pages this is.
const PAGE_MARK = /[(（[【]?\s*第?\s*(\d{1,3})\s*[/／]\s*(\d{1,3})\s*[页頁]?\s*[)）\]】]?/;

export function pageMark(texts) {
  for (const text of texts) {
    const found = PAGE_MARK.exec(text);
    if (found && Number(found[1]) >= 1 && Number(found[1]) <= Number(found[2]))
      return { page: Number(found[1]), pages: Number(found[2]) };
  }
  return null;
}

const HINTS = { prev: /(?:^|[\s_-])prev(?:ious)?(?:$|[\s_-])/, next: /(?:^|[\s_-])next(?:$|[\s_-])/ };

export function findNeighbours(page) {
  const found = {};
  for (const link of page.others) {
    const { label } = link;
    if (label.length > 60 || isInComments(link.box)) continue;
    for (const [name, pattern] of Object.entries(NEIGHBOURS)) {
      if (!pattern.test(label)) continue;
      link.isNeighbour = true;
      // Above and below the text: the last one is nearer to where it is needed. The next chapter may be called like a page.
      const isPage = ({ href }) => name.endsWith("Page") && arePages(page.address, href);
      if (!found[name] || !isPage(found[name]) || isPage(link)) found[name] = link;
    }
    const marks = link.marks + " " + link.box.marks;
    if (!/prev|next/.test(marks)) continue;
    // Arrows, pictures, and the neighbour's own title.
    if (/[a-z\u4e00-\u9fff]/.test(label) && !isChapter(link.title)) continue;
    for (const [name, hint] of Object.entries(HINTS)) {
      if (hint.test(marks) && !found[name]) found[name] = link;
    }
  }
  for (const name of ["prev", "next"]) {
    const href = page.relations[name];
    if (!found[name] && href && !isSame(href, page.address)) found[name] = { title: "", href };
  }
  return found;
}

// Sites call both the next page and the next chapter by either name. The addresses tell.
export function sortNeighbours(page, found, mark, toc) {
  const result = {};
  for (const side of ["prev", "next"]) {
    const isEnd = (link) => !link || (toc && isSame(link.href, toc.href));
    let chapter = [found[side + "Chapter"], found[side]].find((link) => !isEnd(link));
    let further = isEnd(found[side + "Page"]) ? undefined : found[side + "Page"];
    const hasMore = mark && (side === "next" ? mark.page < mark.pages : mark.page > 1);
    if (!further && chapter && (arePages(page.address, chapter.href) || hasMore)) [chapter, further] = [undefined, chapter];
    else if (further && !chapter && !arePages(page.address, further.href) && (side === "prev" ? !hasMore : mark && !hasMore))
      chapter = further;
    result[side + "Chapter"] = chapter;
    result[side + "Page"] = further;
  }
  return result;
}

// How many leading parts two addresses share.
function shared(parts, others) {
  let count = 0;
  while (count < parts.length && count < others.length && parts[count] === others[count]) ++count;
  return count;
}

const numbersIn = (parts) => parts.slice(1).join("/").match(/\d+/g) || [];

export function findToc(page, neighbours) {
  const own = page.parts;
  const numbers = numbersIn(own);
  const beside = new Set(Object.values(neighbours).map((link) => link.href));
  // "< The Book >"
  const row = new Set(Object.values(neighbours).map((link) => link.box));
  const between = new Set(page.others.filter((link) => row.has(link.box) && !link.isNeighbour).map((link) => link.href));
  const valueOf = (link) => {
    const { label, parts } = link;
    // Some sites have one novel only.
    const isBetween = between.size === 1 && between.has(link.href);
    if (parts.length < 2 && !isBetween && !TOC.test(label) && !BOOK_PAGE.test(label)) return 0;
    const isAbove = parts.length < own.length && parts.length > 1 && parts.every((part, i) => own[i] === part);
    const named = TOC.test(label) ? 40 : BOOK_PAGE.test(label) ? 30 : 0;
    // The way back through the site goes by the book's own name, and its address has the book's number but no chapter's.
    const others = numbersIn(parts);
    const isNumbered =
      others.length > 0 && others.length < numbers.length && others.every((number) => numbers.includes(number));
    const above = beside.has(link.href) ? 0 : isNumbered ? 20 : isAbove && parts.length > 2 ? 10 : 0;
    const isTitle =
      (above || isAbove || between.has(link.href)) && link.title.length > 1 && page.title.includes(link.title) ? 15 : 0;
    const value = named + above + isTitle + (isBetween ? 12 : 0);
    return value ? value + shared(own, parts) : 0;
  };
  let best;
  let value = 0;
  for (const link of page.others) {
    const found = valueOf(link);
    if (found > value) [best, value] = [link, found];
  }
  if (best) return best;
  // Without a link the chapters' own folder is the best guess.
  const chapter = neighbours.nextChapter || neighbours.prevChapter || neighbours.next || neighbours.prev;
  const folder = page.address.replace(/[?#].*$/, "").replace(/[^/]*$/, "");
  return chapter && partsOf(folder).length > 2 && chapter.href.startsWith(folder) ? { title: "", href: folder } : undefined;
}
