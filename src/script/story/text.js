// Finds a chapter's text on its page, without what stands around and within it.
import { isAside } from "./contents.js";
import { simplified, withoutNoise } from "./noise.js";
import phrases from "./refusals.txt";
import { isButton, plainLabel, TOC } from "./words.js";

const OWN =
  /(?:^|[\s_-])(?:content|contents|chapter-?content|chaptercontent|chapter-?text|book-?txt|booktext|booktxt|booktext|htmlcontent|textcontent|read-?content|readcontent|article|article-?content|articlecontent|txt|nr1?|novelcontent|novel-?text|text|txtnav|entry-content|post-content|chp_raw)(?:$|[\s_-](?!(?:info|meta|head|title|nav|bar)))/;
const FOREIGN =
  /(?:^|[\s_-])(?:ads?|advert\w*|adsense|adsbygoogle|comments?|reviews?|reply|footer|foot|copyright|share\w*|toolbar|tips?|notice|disclaimer|recommend|related\w*|pinglun|tuijian|read_?nav|bottem\d?|page_?chapter|author-?note\w*|settings?|login|popup|modal|report|qrcode|app-?download|breadcrumb|crumbs?|pager?|pagination|bookmark)(?:$|[\s_-])/;

const COMMENTS = /(?:^|[\s_-])(?:comments?|reviews?|reply|replies|pinglun)(?:$|[\s_-])/;

// Comments have pages of their own.
export function isInComments(box) {
  for (let each = box; each; each = each.parent) if (COMMENTS.test(each.marks)) return true;
  return false;
}

const LOADING =
  /^.{0,20}(?:正在(?:加载|载入|手打)|(?:加载|载入)中|loading|please wait|请稍[候等后]|(?:[开開][启啟]|启用|enable).{0,10}javascript).{0,60}$/i;
// What a site says to those who haven't signed in or paid, or come too often: instead of a text, or where it breaks off.
const REFUSAL = new RegExp(phrases.trim().split("\n").join("|"), "i");
// One also signs in to comment, to vote or to keep the book, and neither to read nor to buy.
const OTHER =
  /^(?!.*(?:阅读|全文|付费|(?:订阅|购买|解锁)本?章|\b(?:read|chapter))).*(?:评论|书评|点评|留言|发表|[推投月]荐?票|收藏|书架|打赏|\b(?:comments?|vote|reviews?|bookmarks?|library)\b)/i;
const GONE = /(?:页面|章节|文章|内容|小说).{0,12}(?:不存在|已?被?删除|找不到|未找到)|page (?:not found|does not exist)/i;

// Stands between the title and the text.
const FACTS =
  /^(?:[Cc]hapter [Tt]ext|正文|(?:[Aa]uthor|[Uu]pdated|[Pp]osted)\s*(?::| on ).{0,80}|(?:.{0,30}\s)?(?:(?:作者|[发發]布者?)\s*[:：][^。！？，]{0,30}|(?:更新(?:[时時][间間])?|字[数數]|[发發]布[时時]?[间間]?)\s*[:：]\s*[\d(（].{0,40})|(?:.{0,60}\d\s*字\s*)?\d{4}[-/.]\d{1,2}[-/.]\d{1,2}[\d\s:]*)$/;

// "Home > The Book > Chapter 1"
const CRUMBS = /^[^。！？!?]{1,30}\s*(?:[>›»→]|\s\/\s)/;

// "上一章 目录 下一章" without their links. What a novel says ends otherwise.
const BUTTON =
  /^(?:[点點]此[报報][错錯]|加入[书書][签籤架]|[书書][签籤架]|首[页頁]|推[荐薦]本[书書]|投推[荐薦]票|home|index|or)$/;
const isRow = (text) =>
  text.length < 60 &&
  !/[。！？…”」.!?"]$/.test(text) &&
  plainLabel(text)
    .split(/[\s/,，、]+/)
    .every((word) => BUTTON.test(word) || TOC.test(word) || (word.length < 8 && isButton(word)));

// Buttons may stand in one line with the text.
const BETWEEN = /^[\s|｜/·,，、-]+|[\s|｜/·,，、-]+$/g;
function withoutButtons(line, buttons) {
  let { text, linked } = line;
  for (let found = linked; found && text;) {
    found = buttons.find((button) => text.startsWith(button) || text.endsWith(button));
    if (!found) break;
    text = (text.startsWith(found) ? text.slice(found.length) : text.slice(0, -found.length)).replace(BETWEEN, "");
    linked -= found.length;
  }
  return { text, linked };
}

const isLinked = (line) => line.linked > 0.4 * line.text.length;
// Sentences count for more than names and numbers.
const lengthOf = ({ text, linked }) => text.length - linked + 8 * (text.match(/[，。！？；“”…」、]|[,.!?;]\s/g) || []).length;

// What is out of sight for everybody goes. A text that waits for a script or a click lies together.
function withoutUnseen(lines) {
  const length = (from, to) => lines.slice(from, to).reduce((sum, line) => sum + lengthOf(line), 0);
  const least = 0.2 * length(0, lines.length);
  const kept = [];
  for (let i = 0, end = 0; i < lines.length; i = end) {
    const { isUnseen } = lines[i].box;
    while (end < lines.length && lines[end].box.isUnseen === isUnseen) ++end;
    if (!isUnseen || length(i, end) > least) kept.push(...lines.slice(i, end));
  }
  return kept;
}

const kindOf = (box) => box.name + " " + box.marks.replace(/\d+/g, "");

export function findText(page, chapterTitle) {
  // What a box has in its own lines and in those right beneath it: paragraphs make a text, comments don't.
  const own = new Map();
  const whole = new Map();
  const add = (map, box, value) => map.set(box, (map.get(box) || 0) + value);
  let total = 0;
  const storyIn = withoutNoise(page);
  const seen = withoutUnseen(page.lines);
  for (const line of seen) {
    if (isLinked(line) || !storyIn(line.text) || FACTS.test(line.text)) continue;
    const length = lengthOf(line);
    total += length;
    add(own, line.box, length);
    if (line.box.parent) add(own, line.box.parent, length);
    for (let box = line.box; box; box = box.parent) add(whole, box, length);
  }
  const headed = new Set();
  for (let box = (page.lines.find((line) => line.text === chapterTitle) || {}).box; box; box = box.parent) headed.add(box);
  // Other such names may be the whole page's.
  const isForeign = (box) =>
    (COMMENTS.test(box.marks) && !headed.has(box)) || (FOREIGN.test(box.marks) && whole.get(box) < 0.6 * total);
  // A short chapter may have long comments.
  const isComment = (box) => box && ((COMMENTS.test(box.marks) && !headed.has(box)) || isComment(box.parent));
  const isInForeign = (box) => {
    for (let each = box; each; each = each.parent) if (isForeign(each)) return true;
    return false;
  };
  let best = null;
  let value = 0;
  for (const [box, length] of own) {
    // Rather none: the text may still have to come.
    if (isComment(box)) continue;
    const found =
      length * (OWN.test(box.marks) ? 2 : 1) * (isInForeign(box) || (isAside(box) && whole.get(box) < 0.6 * total) ? 0.1 : 1);
    if (found > value) [best, value] = [box, found];
  }
  if (!best) return { lines: [], length: 0, isNamed: false };
  // Beside the text the body has whatever else there is.
  const within = (box) => box.parent === best && !isComment(box) && own.get(box) > 0.7 * own.get(best);
  const inner = /^(?:body|html)$/.test(best.name) && [...own.keys()].filter(within).sort((a, b) => own.get(b) - own.get(a))[0];
  best = inner || best;

  // The text may lie deeper down in its own box, or have several parts of one kind.
  let parts = new Set([best]);
  for (let box = best; box.parent; box = box.parent) {
    const { parent } = box;
    const least = Math.max(0.15 * own.get(best), box.marks ? 0 : 60);
    const alike = [...own.keys()].filter((each) => each.parent === parent && kindOf(each) === kindOf(box) && !isForeign(each));
    if (box.name !== "li" && alike.some((each) => each !== box && own.get(each) > least)) parts = new Set([box, ...alike]);
    if (/^(?:body|html)$/.test(parent.name)) break;
    if (OWN.test(parent.marks) && !OWN.test(best.marks) && whole.get(parent) < 3 * whole.get(best))
      parts = new Set([(best = parent)]);
  }

  const lines = [];
  let [at, end] = [0, 0];
  const heading = bare(chapterTitle);
  const buttons = page.links.filter((link) => link.title && isButton(link.label)).map((link) => link.title);
  for (const line of seen) {
    ++at;
    let box = line.box;
    let isOut = false;
    for (; box && !parts.has(box); box = box.parent)
      isOut = isOut || isForeign(box) || /^(?:nav|footer|button)$/.test(box.name);
    if (!box || isOut) continue;
    const rest = withoutButtons(line, buttons);
    const text = storyIn(rest.text);
    if (!text || isLinked(rest) || isRow(text)) continue;
    if (lines.length < 3 && (FACTS.test(text) || (line.linked && CRUMBS.test(text)))) continue;
    // Each page of a chapter repeats its title.
    if (lines.length < 3 && heading && text.length < 100 && bare(text) === heading) continue;
    if (/^[(（]?\s*第?\s*[(（]?\d{1,3}\s*[/／]\s*\d{1,3}[)）]?\s*[页頁]?\s*[)）]?$/.test(text)) continue;
    lines.push(text);
    end = at;
  }
  const length = lines.reduce((sum, line) => sum + line.length, 0);
  const isInstead = (pattern) =>
    length < 300 &&
    lines.some((line) => length < line.length + 40 && pattern.test(simplified(line)) && !/[“「他她我]/.test(line));
  if (isInstead(LOADING) || isInstead(GONE)) return { lines: [], length: 0, isNamed: false };
  const isRefused = lines.length > 0 && lines.every((line) => REFUSAL.test(line));
  // Why the text breaks off may stand beneath its box.
  const next = lines.length > 0 && end < seen.length && !isComment(seen[end].box) && withoutButtons(seen[end], buttons).text;
  if (next && REFUSAL.test(next) && !OTHER.test(simplified(next))) lines.push(next);
  // The place for the text is still empty: what was found stands around it.
  const isNamed = OWN.test(best.marks) || best.name === "article";
  if (!isNamed && length < 300 && page.boxes.some((box) => OWN.test(box.marks) && !whole.get(box)))
    return { lines: [], length: 0, isNamed, isRefused };
  return { lines, length, isNamed, isRefused };
}

// A title without the number of its page.
export const bare = (title) =>
  String(title || "")
    .replace(/[(（[【]\s*第?\s*\d{1,3}\s*(?:[/／]\s*\d{1,3})?\s*[页頁]?\s*[)）\]】]\s*$/, "")
    .replace(/\s+/g, "")
    .toLowerCase();
