// Finds the chapters that a page lists, and the further pages of the list.
import { arePages, partsOf } from "./address.js";
import { ACTION, isButton, isChapter, MORE_TOC, numberOf, TOC } from "./words.js";

// Where links lead through the site, not through the book.
const ASIDE =
  /\b(?:nav|menu|foot|footer|header|breadcrumb|crumbs?|sidebar|side|rank|hot|recommend|related|friend|link[s]?|tuijian|login|comments?|reviews?)\b/;

export function isAside(box) {
  for (let each = box; each; each = each.parent) {
    if (each.name === "nav" || each.name === "footer" || each.name === "aside" || ASIDE.test(each.marks)) return true;
  }
  return false;
}

export function listOf(box) {
  for (let each = box; each; each = each.parent) {
    if (each.isList) return each;
  }
  return null;
}

// Of those that a page shows besides the whole list, or before it.
const MOST_NEWEST = 30;

// Equal for boxes that are made alike.
function placeOf(box) {
  if (box.place === undefined)
    box.place = (box.parent ? placeOf(box.parent) : "") + "/" + box.name + "." + box.marks.replace(/[\d\s]+/g, "");
  return box.place;
}

// Equal for addresses that are made alike: numbers and the last part differ from chapter to chapter.
function shapeOf(parts) {
  const last = parts.filter((part) => !part.includes("=")).length - 1;
  return parts
    .map((part, i) => (i > last ? part.split("=")[0] + "=" : i === last ? "*" : /\d/.test(part) ? "#" : part))
    .join("/");
}

// Other books' newest chapters have addresses of the same shape; the number of the book tells them apart.
function ofOneBook(links, own) {
  const length = links[0].parts.length;
  let kept = links;
  for (let i = 1; i < length - 1; ++i) {
    const counts = new Map();
    for (const link of kept) counts.set(link.parts[i], (counts.get(link.parts[i]) || 0) + 1);
    if (counts.size < 2) continue;
    const [most, count] = [...counts].reduce((a, b) => (b[1] > a[1] ? b : a));
    const named = [...counts.keys()].find((part) => own[i] === part || (counts.get(part) > 1 && own.includes(part)));
    const others = [...counts.values()].sort((a, b) => b - a)[1];
    if (named !== undefined) kept = kept.filter((link) => link.parts[i] === named);
    else if (count > 3 && others <= 2) {
      const places = new Set(kept.filter((link) => link.parts[i] === most).map((link) => placeOf(link.box)));
      kept = kept.filter((link) => places.has(placeOf(link.box)));
    } else break;
  }
  return kept;
}

const numbersIn = (parts) => parts.slice(1).join("/").match(/\d+/g) || [];

// Whether the addresses say that they belong to the book that the page is about.
function areOfPage(links, own) {
  const number = numbersIn(own).reduce((a, b) => (b.length > a.length ? b : a), "");
  const folder = own.slice(0, -1);
  const shape = shapeOf(own);
  const isIn = (link, parts) => link.parts.length > parts.length && parts.every((part, i) => link.parts[i] === part);
  const isOfPage = (link) => {
    if (own.length > 1 && isIn(link, own)) return true;
    // Pages that are made like this one stand beside it.
    const numbers = link.shape === shape ? [] : numbersIn(link.parts);
    if (number && numbers.length > 1 && numbers.includes(number)) return true;
    return (
      folder.length > 2 && !/^\d+$/.test(own[own.length - 1]) && /\d/.test(folder[folder.length - 1]) && isIn(link, folder)
    );
  };
  return links.filter(isOfPage).length > 0.8 * links.length;
}

// Lists of the newest chapters of all books: their numbers jump, or each stands beside a link to its book.
function areOfMany(links, linked) {
  const books = new Set(links.map((link) => link.parts.slice(0, -1).join("/")).filter((book) => linked.has(book)));
  if (books.size > Math.max(2, 0.3 * links.length)) return true;
  const numbers = links.map((link) => numberOf(link.title)).filter((number) => number >= 0);
  const steps = numbers.filter((number, i) => i && Math.abs(number - numbers[i - 1]) <= 2).length;
  return numbers.length > 7 && steps < 0.3 * numbers.length;
}

const isNumber = (link) => /^\d+$/.test(link.title);

function valueOf(links, own, linked) {
  const count = (test) => links.filter(test).length;
  // A mere number may be that of a page.
  const chapters = count((link) => isChapter(link.title)) - 0.6 * count(isNumber);
  const aside = count((link) => isAside(link.box));
  // Titles without a number count where something else says that these are chapters.
  const isOfPage = areOfPage(links, own) || count((link) => link.isContents) > 0.8 * links.length;
  // A single one may stand on any page with many links.
  if (!isOfPage && ((links.length < 2 && linked.size > 3) || areOfMany(links, linked))) return 0;
  const isNamed =
    isOfPage || chapters > 0.3 * links.length || count((link) => /\bchapter/i.test(link.href)) > 0.8 * links.length;
  // Pages of other books are made like this one.
  const isBeside = !isOfPage && shapeOf(own) === links[0].shape && chapters < 0.5 * links.length;
  return (
    (chapters + (isNamed ? 0.5 * (links.length - chapters) : 0)) * (isBeside ? 0.1 : 1) * (1 - (0.7 * aside) / links.length)
  );
}

// The list that a link stands in, as far as the page has lists.
const groupOf = (link) => listOf(link.box) || link.box.parent || link.box;

// Sites list their newest chapters above or below all of them.
function withoutNewest(links) {
  const whole = links.filter((link) => !link.isNewest);
  const newest = links.filter((link) => link.isNewest);
  if (!newest.length) return links;
  const isList = (link) =>
    link.isContents || Boolean(listOf(link.box)) || whole.filter((each) => groupOf(each) === groupOf(link)).length > 2;
  return whole.length >= newest.length || (newest.length <= MOST_NEWEST && whole.some(isList)) ? whole : links;
}

// The links as they follow one another: each run has one heading, stands in one list and counts in one direction.
function runsOf(links) {
  const runs = [];
  let [last, direction] = [-1, 0];
  for (const link of links) {
    const run = runs[runs.length - 1];
    const number = numberOf(link.title);
    const step = number >= 0 && last >= 0 ? Math.sign(number - last) : 0;
    const isInOrder = !step || (Math.abs(number - last) < 5 && (!direction || step === direction));
    const goesOn = run && run[0].section === link.section && groupOf(run[0]) === groupOf(link) && isInOrder;
    if (goesOn) run.push(link);
    else runs.push([link]);
    direction = goesOn ? step || direction : 0;
    if (number >= 0) last = number;
  }
  return runs;
}

// 1 for a run that counts up by ones, -1 for one that counts down.
function directionOf(run) {
  const numbers = run.map((link) => numberOf(link.title)).filter((number) => number >= 0);
  const steps = numbers.slice(1).map((number, i) => number - numbers[i]);
  const count = (step) => steps.filter((each) => each === step).length;
  if (numbers.length < 3) return 0;
  return count(1) > 0.8 * steps.length ? 1 : count(-1) > 0.8 * steps.length ? -1 : 0;
}

// Where a chapter is listed twice, its place in the longer run holds. Runs that share no chapter, such as volumes, are one.
function withoutDoubles(links) {
  // Beside its title a chapter's date may be a link, too. A "read now" above the list isn't that.
  const isAgain = (link, before) =>
    before && link.href === before.href && before.title && groupOf(link) === groupOf(before);
  let runs = runsOf(links.filter((link, i) => !isAgain(link, links[i - 1])));
  // A few that count down beside others that count up are the newest chapters again.
  const down = runs.filter((run) => directionOf(run) < 0);
  if (down.flat().length <= MOST_NEWEST && runs.some((run) => directionOf(run) > 0))
    runs = runs.filter((run) => !down.includes(run));
  const add = (known, link) => {
    if (!known.has(link.href) || (link.title && !known.get(link.href).title)) known.set(link.href, link);
  };
  const chains = [];
  for (const run of runs.reverse()) {
    if (!chains.length || run.some((link) => chains[chains.length - 1].has(link.href))) chains.push(new Map());
    run.forEach((link) => add(chains[chains.length - 1], link));
  }
  const best = new Map();
  for (const chain of chains.sort((a, b) => b.size - a.size)) chain.forEach((link) => add(best, link));
  return links.filter((link) => best.get(link.href) === link);
}

// Comics and short novels may have no other list.
export function chaptersInMenu(page) {
  return page.menus.find((menu) => menu.length > 1 && menu.every(({ title }) => isChapter(title) && !isPageLabel(title))) || [];
}

export function findChapters(page) {
  const own = page.parts;
  const shape = shapeOf(own);
  // Made like this page, with another book's number.
  const isForeign = (link) =>
    link.shape === shape && link.parts.some((part, i) => i < own.length - 1 && /\d/.test(part) && part !== own[i]);
  const groups = new Map();
  for (const link of page.others) {
    const { label } = link;
    if (!label || link.isNeighbour || isPageLabel(link.title) || (label.length < 40 && (ACTION.test(label) || isButton(label))))
      continue;
    link.shape = shapeOf(link.parts);
    if (isForeign(link)) continue;
    if (!groups.has(link.shape)) groups.set(link.shape, []);
    groups.get(link.shape).push(link);
  }
  const linked = new Set(page.links.map((link) => link.parts.join("/")));
  let chapters = [];
  let value = 0;
  const likely = new Set();
  for (const group of groups.values()) {
    const links = ofOneBook(group, own);
    const found = valueOf(links, own, linked);
    if (found) links.forEach((link) => likely.add(link));
    if (found > value) [chapters, value] = [links, found];
  }
  if (!chapters.length) return { chapters, value: 0 };
  // Some volumes, or a prologue, may have addresses of another kind. They stand in the same place.
  const places = new Set(chapters.map((link) => placeOf(link.box)));
  const members = new Set(chapters);
  const isMember = (link) =>
    members.has(link) ||
    (link.shape &&
      link.shape !== chapters[0].shape &&
      (likely.has(link) || isChapter(link.title)) &&
      places.has(placeOf(link.box)));
  return { chapters: withoutStrangers(withoutDoubles(withoutNewest(page.others.filter(isMember)))), value };
}

// The book's page, its order, other books and the numbers of further pages may have addresses like the chapters'. They aren't
// called so, and stand elsewhere.
function withoutStrangers(links) {
  const worded = links.filter((link) => !isNumber(link));
  const named = worded.filter((link) => isChapter(link.title));
  if (!named.length) {
    const inside = links.filter((link) => !isAside(link.box));
    return inside.length > 0.5 * links.length ? inside : links;
  }
  if (worded.length > 5 && named.length < 0.5 * worded.length) return links;
  const listOrBox = (link) => listOf(link.box) || link.box;
  const lists = new Set(named.map(listOrBox));
  const places = new Set(named.map((link) => placeOf(link.box)));
  return links.filter(
    (link) => (isChapter(link.title) && !isNumber(link)) || lists.has(listOrBox(link)) || places.has(placeOf(link.box)),
  );
}

const RANGE = /^第?\s*\d+\s*[章节節回话話]?\s*(?:[-–—~～至到]|to)\s*第?\s*\d+\s*[章节節回话話]?$/;
const isPageLabel = (title) => /^第\s*\d+\s*[页頁]|^\d+ ?[/／] ?\d+ ?[页頁]?$|^page \d+$/i.test(title) || RANGE.test(title);

// The pages of the list in order, as a menu or a row of numbers names them.
export function findPages(page, chapters) {
  const own = new Set(chapters.map((link) => link.href));
  const rows = [...page.menus];
  const numbers = new Map();
  for (const link of page.links) {
    const title = link.title.replace(/[[\]【】]/g, "").trim();
    if (own.has(link.href) || !(/^\d{1,4}$/.test(title) || isPageLabel(title))) continue;
    const row = listOf(link.box) || (link.box.name === "li" || link.box.name === "span" ? link.box.parent : link.box);
    if (!numbers.has(row)) numbers.set(row, []);
    numbers.get(row).push({ title, href: link.href, isCurrent: false });
  }
  rows.push(...numbers.values());
  const host = page.parts[0];
  const isPage = ({ title }) => /\d/.test(title) && (!isChapter(title) || isPageLabel(title) || /^\d+$/.test(title));
  const isPager = (row) =>
    row.every((choice) => partsOf(choice.href)[0] === host) && row.filter(isPage).length >= 0.8 * row.length;
  const found = rows.filter(isPager).sort((a, b) => b.length - a.length)[0] || [];
  const seen = new Set();
  return found.filter((choice) => !seen.has(choice.href) && seen.add(choice.href));
}

export function findMore(page, chapters, pages) {
  const own = new Set(chapters.concat(pages).map((link) => link.href));
  // The whole list may have the address of a page of this one.
  const isWhole =
    pages.length > 0 || chapters.length > MOST_NEWEST || chapters.some((link) => [0, 1].includes(numberOf(link.title)));
  const isCalledWhole = ({ label }) => !isWhole && (MORE_TOC.test(label) || TOC.test(label));
  const further = page.others.filter(
    (link) =>
      !own.has(link.href) && link.parts[0] === page.parts[0] && (!arePages(page.address, link.href) || isCalledWhole(link)),
  );
  const isOfBook = (link) =>
    numbersIn(page.parts).length === 0 || numbersIn(page.parts).some((number) => numbersIn(link.parts).includes(number));
  return (
    further.find((link) => MORE_TOC.test(link.label) && isOfBook(link)) ||
    further.find((link) => TOC.test(link.label) && isOfBook(link) && (!isAside(link.box) || isCalledWhole(link))) ||
    further.find((link) => MORE_TOC.test(link.label) && !isAside(link.box)) ||
    // The few that a book's page has lie below the list of all, which a button may hide: "read now".
    (pages.length || chapters.length > MOST_NEWEST
      ? undefined
      : further.find(
          ({ parts }) => parts.length > 2 && chapters.every((chapter) => isRightBelow(parts, partsOf(chapter.href))),
        ))
  );
}

const isRightBelow = (folder, parts) => parts.length === folder.length + 1 && folder.every((part, i) => part === parts[i]);
