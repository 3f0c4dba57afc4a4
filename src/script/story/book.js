// Collects what a page says about the book that it belongs to.
import { resolve } from "./address.js";
import { siteNames, titleParts } from "./names.js";
import { isChapter, plainLabel, TOC } from "./words.js";

const LABELS = {
  author:
    /^(?:[作著]\s*者\s*[:：]?|author\s*[:：]|(?:written )?by\s|(?=[^\s/／]{2,15}[\s/／]+著$))\s*(.{0,40}?)(?:[\s/／]+著)?$/i,
  kind: /^(?:[类類]\s*[别別型]|分\s*[类類]|小[说說][类類]型|genres?|category)\s*[:：]\s*(.*)$/i,
  intro:
    /^(?:(?:[内內]容|作品|小[说說]|[书書]籍|本[书書])?[简簡]介|文案|[内內]容提要|summary|synopsis|description)\s*[:：]?\s*(.*)$/i,
};
// Where the next value begins that stands on the same line.
const NEXT_LABEL =
  /\s*(?:[|｜/]|\s(?=\S{2,6}[:：])|(?:状态|狀態|[类類][别別型]|分[类類]|字[数數]|更新|最新|[阅閱][读讀]|status|genre)[^:：]{0,4}[:：]).*$/i;

function fromData(page) {
  const found = {};
  const read = (item, depth) => {
    if (!item || typeof item !== "object" || depth > 4) return;
    if (Array.isArray(item)) item.slice(0, 50).forEach((each) => read(each, depth + 1));
    else if (/^(?:Book|CreativeWorkSeries|BookSeries|Novel)$/.test([].concat(item["@type"])[0])) {
      const author = [].concat(item.author || [])[0];
      const image = [].concat(item.image || [])[0];
      Object.assign(found, {
        name: item.name,
        author: author && (author.name || author),
        intro: item.description,
        cover: image && (image.url || image),
        kind: [].concat(item.genre || []).join(","),
      });
    } else read(item["@graph"] || item.isPartOf || item.mainEntity, depth + 1);
  };
  for (const text of page.data) {
    try {
      read(JSON.parse(text), 0);
    } catch (error) {
      // Many sites write it by hand.
    }
  }
  return found;
}

const SUFFIX =
  /\s*[,，_|—-]?\s*(?:最新章[节節]|全文[阅閱][读讀]|免[费費][阅閱][读讀]|章[节節](?:列表|目[录錄])|全部章[节節]|目[录錄]|[无無][弹彈]窗|txt(?:下[载載]|全集)|在[线線][阅閱][读讀]).*$/i;

const CONTENTS_OF = /^(?:table of contents|chapter (?:index|list)|contents)(?: (?:for|of)|:| -)? /i;

// A name as a heading has it: in brackets, or with "latest chapters" behind it.
function pureName(text) {
  const quoted = /《([^》]+)》/.exec(text);
  const name = quoted ? quoted[1] : text.replace(CONTENTS_OF, "");
  return name.replace(SUFFIX, "") || name;
}

const isContents = (text) => TOC.test(plainLabel(text));
const SEVERAL = / (?:for|of) /i;

// What the page's title and a line above the chapters agree on. Sites write their own name there, too, and often first.
function nameFrom(page, chapters) {
  const title = page.title.toLowerCase();
  const sites = siteNames(page).map((name) => name.toLowerCase());
  const isSite = (name) => sites.includes(name.toLowerCase());
  const parts = titleParts(page.title).filter((part) => !isContents(part) && !isSite(part));
  const names = parts.map(pureName).filter((name) => name.length > 1 && !isSite(name));

  const begin = chapters.slice(0, 3).map((chapter) => chapter.title);
  const first = page.lines.findIndex((line) => line.linked && begin.some((each) => each && line.text.includes(each)));
  const above = page.lines
    .slice(0, first < 0 ? undefined : first)
    .filter((line) => line.text.length < 80 && !isContents(line.text));
  const headings = above.filter((line) => /^h[1-4]$/.test(line.box.name) && !isSite(pureName(line.text)));
  const listed = headings.find(({ text }) => SEVERAL.test((CONTENTS_OF.exec(text) || [""])[0]));
  if (listed) return pureName(listed.text).replace(/ by \S.{0,40}$/i, "");

  const ogTitle = pureName(page.metas["og:title"] || "");
  if (ogTitle.length > 1 && title.includes(ogTitle.toLowerCase()) && !isSite(ogTitle) && !isChapter(ogTitle)) return ogTitle;
  // In the title an author or a word may stand behind the book's name: "The Book (Author) latest chapters".
  const begins = (name) => name.length > 1 && names.some((each) => each.startsWith(name));
  const agreed = above
    .filter((line) => names.includes(pureName(line.text)) || (headings.includes(line) && begins(pureName(line.text))))
    .map((line) => pureName(line.text));
  if (agreed.length) return agreed[agreed.length - 1];
  for (const { text } of headings) {
    const name = pureName(text);
    // A mark may stand before it: "HOT".
    const behind = name.replace(/^\S+\s+/, "");
    if (behind.length > 2 && !title.includes(name.toLowerCase()) && title.includes(behind.toLowerCase())) return behind;
    // Authors and buttons stand behind it.
    for (let length = name.length; length > 1; --length) {
      if (title.includes(name.slice(0, length).toLowerCase()) && (length === name.length || length > 2))
        return name.slice(0, length).trim();
    }
  }
  if (headings.length && headings[0].box.name === "h1") return pureName(headings[0].text);
  const before = /^(.{2,60}?)[\s,，:：_-]+(?:chapter \d|第.{1,8}[章节節回话話])/i.exec(page.title);
  if (before) return pureName(before[1]);
  // "Table of Contents - The Book"
  return titleParts(page.title).length > 1 && names.length ? names[0] : "";
}

// `chapters` are those that the page lists.
export function findBook(page, chapters, toc) {
  const meta = (...keys) => keys.map((key) => page.metas[key]).find(Boolean) || "";
  const data = fromData(page);
  const book = {
    name: meta("og:novel:book_name", "og:book:title") || data.name || "",
    author: meta("og:novel:author", "book:author", "og:book:author") || data.author || "",
    kind: meta("og:novel:category", "og:book:genre") || data.kind || "",
    intro: data.intro || "",
    cover: data.cover || "",
    lastChapter: meta("og:novel:latest_chapter_name", "og:novel:lastest_chapter_name"),
    url: "",
  };
  if (chapters.length) {
    book.name = book.name || nameFrom(page, chapters);
    page.lines.forEach((line, i) => {
      for (const [key, pattern] of Object.entries(LABELS)) {
        // What heads a column of a table says nothing of the book.
        const label = !book[key] && line.text.length < 3000 && line.box.name !== "th" && pattern.exec(line.text);
        if (!label) continue;
        // The value may stand on the next line.
        const next = page.lines[i + 1];
        const value = label[1] || (next && (key !== "intro" || !next.linked) ? next.text : "");
        if (key === "intro") book.intro = value;
        else if (value.length < 100) book[key] = value.replace(NEXT_LABEL, "").trim();
      }
    });
    const writer = page.links.find((link) => /author|writer/.test(link.marks + " " + link.box.marks) && link.title.length < 40);
    book.author = book.author || (writer ? writer.title : "");
    const isIntro = (line) => /intro|desc|summary|synopsis/.test(line.box.marks + " " + (line.box.parent || line.box).marks);
    const intro = page.lines
      .filter((line) => isIntro(line) && !line.linked && !/^h\d$/.test(line.box.name))
      .map((line) => line.text)
      .join("\n");
    book.intro = book.intro || intro || meta("og:description", "description");
    const isCover = (image) =>
      (book.name && image.alt.includes(book.name)) || /cover|fengmian|bookimg/i.test(image.marks + " " + image.box.marks);
    book.cover = book.cover || meta("og:image") || (page.images.find(isCover) || { src: "" }).src;
  } else {
    const address = resolve(page.base, meta("og:novel:read_url", "og:novel:url"));
    if (address && book.name) book.url = address;
    // The way back goes by the book's name in one of its places.
    const isName = (link) =>
      toc && link.href === toc.href && link.title.length > 1 && !isContents(link.title) && !isChapter(link.title);
    const link = page.links.find((each) => isName(each) && page.title.includes(each.title));
    book.name = book.name || (link ? pureName(link.title) : "");
  }
  const isText = (value) => typeof value === "string" || typeof value === "number";
  for (const key of Object.keys(book))
    book[key] = isText(book[key])
      ? String(book[key])
          .trim()
          .slice(0, key === "intro" ? 5000 : 1000)
      : "";
  book.cover = resolve(page.base, book.cover);
  return book;
}
