// Reads a web page as a part of a book: its chapters or its text, and where the others are. Null says that it holds neither.
import { arePages, isSame, pageNumber } from "./address.js";
import { findBook } from "./book.js";
import { chaptersInMenu, findChapters, findMore, findPages } from "./contents.js";
import { findNeighbours, findToc, pageMark, sortNeighbours } from "./neighbours.js";
import { readPage } from "./page.js";
import { bare, findText, isInComments } from "./text.js";
import { isChapter, isChapterTitle, numberOf } from "./words.js";

const escaped = (text) => text.replace(/&/g, "&amp;").replace(/</g, "&lt;").replace(/>/g, "&gt;");
const nodeOf = (link) => (link ? { title: link.title || "", href: link.href, ref: numberOf(link.title || "") } : {});

// The chapter's own heading: the one that the page's title repeats, or that counts chapters.
function findHeading(page) {
  const headings = page.lines.filter(
    (line) =>
      line.text.length < 120 &&
      !isInComments(line.box) &&
      (!line.linked || isChapter(line.text)) &&
      (/^h[1-6]$/.test(line.box.name) || /title|chapter-?name/.test(line.box.marks)),
  );
  const heading =
    headings.find((line) => isChapter(line.text) && page.title.includes(line.text)) ||
    headings.find((line) => isChapter(line.text)) ||
    headings.find((line) => page.title.includes(line.text)) ||
    headings[0];
  return heading ? heading.text : "";
}

// The neighbours in a row of pages, when it shows which one this is.
function beside(page, pages) {
  let at = pages.findIndex((each) => isSame(each.href, page.address));
  if (at < 0) at = pages.findIndex((each) => each.isCurrent);
  if (at >= 0) return { prevPage: pages[at - 1], nextPage: pages[at + 1] };
  // A row of numbers links to all pages but this one.
  const numbers = pages.map((each) => (/^\d+$/.test(each.title) ? Number(each.title) : NaN));
  // Its own number says which one is missing, if the addresses have them.
  const own = pageNumber(page.address);
  if (!numbers.includes(own) && pages.some((each, i) => numbers[i] > 1 && numbers[i] === pageNumber(each.href))) {
    const [prevPage, nextPage] = [own - 1, own + 1].map((number) => pages[numbers.indexOf(number)]);
    if (prevPage || nextPage) return { prevPage, nextPage };
  }
  const behind = numbers[0] === 2 ? 0 : numbers.findIndex((number, i) => i && number - numbers[i - 1] === 2);
  if (behind >= 0 && pages.length) return { prevPage: pages[behind - 1], nextPage: pages[behind] };
  const last = numbers[numbers.length - 1];
  return last && pageNumber(page.address) === last + 1 ? { prevPage: pages[pages.length - 1] } : {};
}

export function storyOf(document, address, looks) {
  const page = readPage(document, address, looks);
  const heading = findHeading(page);
  const found = findNeighbours(page);
  const mark = pageMark([heading, page.title]);
  const contents = findChapters(page);
  const text = findText(page, heading);

  // Chapters have neighbours; lists have at most further pages.
  const isNamed = isChapterTitle(page.title) || (isChapter(heading) && (!page.title || page.title.includes(heading)));
  const hasPages = found.prev || found.next || found.prevPage || found.nextPage;
  const isChapterPage = Boolean(
    found.prevChapter || found.nextChapter || (isNamed ? text.length > 0 : hasPages && text.length > 40 * contents.value + 100),
  );
  const isLong = isNamed && text.length > Math.max(300, 40 * contents.value);
  const isList = isChapterPage
    ? contents.chapters.length > 5 && text.length < 20
    : !isLong && (contents.value >= 2 || text.length < 300);
  const isToc = contents.chapters.length > 0 && isList;
  const isContent =
    !isToc && text.length > 0 && (isChapterPage || isNamed || text.isNamed || text.length > (hasPages ? 20 : 100));
  const toc = isToc ? undefined : findToc(page, found);
  const story = { href: address, title: page.title, isToc, isContent, chapters: [], maybePages: [], textContent: "" };

  if (isToc) {
    const pages = findPages(page, contents.chapters);
    const near = beside(page, pages);
    const prevPage = found.prevPage || near.prevPage || found.prev;
    const nextPage = found.nextPage || near.nextPage || found.next;
    Object.assign(story, {
      chapters: contents.chapters.map(nodeOf),
      prevPage: nodeOf(prevPage),
      nextPage: nodeOf(nextPage),
      maybePages: prevPage || nextPage ? [] : pages.map(nodeOf),
      moreToc: nodeOf(findMore(page, contents.chapters, pages.concat([prevPage, nextPage].filter(Boolean)))),
    });
  } else {
    const near = beside(page, findPages(page, []));
    for (const [name, link] of Object.entries(near)) {
      if (link && !found[name] && arePages(address, link.href)) found[name] = link;
    }
    const neighbours = sortNeighbours(page, found, mark, toc);
    for (const [name, link] of Object.entries(neighbours)) story[name] = nodeOf(link);
    story.toc = nodeOf(toc);
  }
  // A chapter may have the contents with it.
  if (!isToc && !toc) {
    story.chapters = chaptersInMenu(page).map(nodeOf);
    story.isToc = story.chapters.length > 0;
  }
  if (isContent) story.textContent = text.lines.map(escaped).join("\n");
  story.book = findBook(page, story.chapters, toc);
  story.isBook = story.isToc || Boolean(isContent && toc) || Boolean(toc && isChapterPage);
  // Its text is wanted, but the site wants something else first.
  story.isContent = isContent || Boolean(!story.isToc && text.isRefused);
  if (!story.isToc && !story.isContent && !toc) return null;
  const plain = text.lines.join("\n");
  story.article = {
    title: isContent ? heading : "",
    byline: story.book.author,
    content: isContent ? text.lines.map((line) => "<p>" + escaped(line) + "</p>").join("") : "",
    textContent: isContent ? plain : "",
    length: isContent ? plain.length : 0,
    excerpt: isContent ? plain.slice(0, 200) : "",
    siteName: page.metas["og:site_name"] || "",
  };
  return story;
}
