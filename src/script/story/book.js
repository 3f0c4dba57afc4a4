// Collects what a page says about the book that it belongs to.
import { resolve } from "./address.js";

const LABELS = {
  author: /^(?:[作著]\s*者|author|written by|by)\s*[:：]?\s*(.+)$/i,
  kind: /^(?:[类類]\s*[别別型]|分\s*[类類]|小[说說][类類]型|genres?|category)\s*[:：]\s*(.+)$/i,
  intro: /^(?:(?:[内內]容|作品|小[说說]|[书書]籍|本[书書])?[简簡]介|文案|[内內]容提要|summary|synopsis|description)\s*[:：]?\s*(.*)$/i,
};
// Where the next value begins that stands on the same line.
const NEXT_LABEL = /\s*(?:[|｜/]|\s(?=\S{2,6}[:：])|(?:状态|狀態|[类類][别別型]|分[类類]|字[数數]|更新|最新|[阅閱][读讀]|status|genre)[^:：]{0,4}[:：]).*$/i;

function fromData(page) {
  const found = {};
  const read = (item, depth) => {
    if (!item || typeof item !== "object" || depth > 4) return;
    if (Array.isArray(item)) item.slice(0, 50).forEach((each) => read(each, depth + 1));
    else if (/^(?:Book|CreativeWorkSeries|BookSeries|Novel)$/.test([].concat(item["@type"])[0])) {
      const author = [].concat(item.author || [])[0];
      const image = [].concat(item.image || [])[0];
      Object.assign(found, {
        name: item.name, author: author && (author.name || author), intro: item.description,
        cover: image && (image.url || image), kind: [].concat(item.genre || []).join(","),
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

const SUFFIX = /\s*[,，_|—-]?\s*(?:最新章[节節]|全文[阅閱][读讀]|免[费費][阅閱][读讀]|章[节節](?:列表|目[录錄])|全部章[节節]|目[录錄]|[无無][弹彈]窗|txt(?:下[载載]|全集)|在[线線][阅閱][读讀]).*$/i;

// A name as a heading has it: in brackets, or with "latest chapters" behind it.
function pureName(text) {
  const quoted = /《([^》]+)》/.exec(text);
  const name = quoted ? quoted[1] : text;
  return name.replace(SUFFIX, "") || name;
}

export function findBook(page, isToc, toc) {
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
  if (isToc) {
    const headings = page.lines.filter((line) => line.text.length < 80 && /^h[1-3]$/.test(line.box.name));
    const title = page.title.toLowerCase();
    const heading = headings.find((line) => title.includes(pureName(line.text).toLowerCase())) || headings.find((line) => line.box.name === "h1");
    book.name = book.name || (heading ? pureName(heading.text) : "");
    page.lines.forEach((line, i) => {
      for (const [key, pattern] of Object.entries(LABELS)) {
        const label = !book[key] && line.text.length < 3000 && pattern.exec(line.text);
        if (!label) continue;
        if (key === "intro") book.intro = label[1] || (page.lines[i + 1] && !page.lines[i + 1].linked ? page.lines[i + 1].text : "");
        else if (label[1].length < 100) book[key] = label[1].replace(NEXT_LABEL, "").trim();
      }
    });
    book.intro = book.intro || meta("og:description", "description");
    const isCover = (image) => (book.name && image.alt.includes(book.name)) || /cover|fengmian|bookimg/i.test(image.marks + " " + image.box.marks);
    book.cover = book.cover || meta("og:image") || (page.images.find(isCover) || { src: "" }).src;
  } else {
    const address = resolve(page.base, meta("og:novel:read_url", "og:novel:url"));
    if (address && book.name) book.url = address;
    if (!book.name && toc && toc.title && toc.title.length > 1 && page.title.includes(toc.title)) book.name = toc.title;
  }
  const isText = (value) => typeof value === "string" || typeof value === "number";
  for (const key of Object.keys(book)) book[key] = isText(book[key]) ? String(book[key]).trim().slice(0, key === "intro" ? 5000 : 1000) : "";
  book.cover = resolve(page.base, book.cover);
  return book;
}
