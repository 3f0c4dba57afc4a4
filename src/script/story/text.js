// Finds a chapter's text on its page, without what stands around and within it.
import { isAside } from "./contents.js";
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

const SITE =
  "(?:本站|本[书書]|本[网網]|[网網]址|[网網]站|域名|[书書]友|小[说說][网網]|首[发發]|地址|最新章[节節]|更新|收藏|[阅閱][读讀]|[书書]签|手[机機]|客[户戶]端|下[载載]|官方|搜索|百度)";
const ADDRESS =
  "(?:(?:https?[:：]/*|w{3}\\s*[.．。]\\s*)[\\w-]+\\s*[.．。]\\s*[a-z]{2,4}\\b|[\\w-]+\\.(?:com|net|org|cc|info|xyz|tw|la)\\b)";
// Lines that sites put between those of a novel. Each must be unlike anything that a novel says.
const NOISE = [
  new RegExp(`${SITE}.{0,40}${ADDRESS}|${ADDRESS}.{0,40}${SITE}`, "i"),
  new RegExp(`^[\\s(（【\\[「『]*${ADDRESS}[/\\w.-]*[\\s)）】\\]」』]*$`, "i"),
  /本章(?:未完|[还還](?:有|没|未)|[没沒]有(?:[结結]束|完))|[点點][击擊]下一?[页頁](?:[继繼][续續]|[阅閱][读讀])|[继繼][续續][阅閱][读讀]下一?[页頁]/,
  /天才一秒[记記]住|一秒[记記]住.{0,6}(?:本站|[网網]|地址|【)|[请請](?:[记記]住|牢[记記]|收藏)(?:本站|本小[说說]|[网網]址|[：:])|(?:加入|放入)[书書][签籤架].{0,8}方便|[无無][弹彈]窗|全文免[费費][阅閱][读讀]|最快更新|手[机機](?:用[户戶]|版)[请請]?.{0,12}(?:[阅閱][读讀]|[浏瀏][览覽])/,
  /更新速度.{0,6}最快|站[内內][无無]任何[广廣]告|ctrl\s*\+\s*d\b|按\s*(?:回[车車]|[←→]).{0,20}[键鍵]|第一[时時][间間]更新|^-*>>+$|^(?:[热熱][门門]|相[关關]|同[类類]|精彩|新[书書]|本站)推[荐薦]$|^猜你喜[欢歡]$|^you may also like$/i,
  /章[节節](?:[错錯][误誤]|有[错錯误誤]|[报報][错錯])|[点點]此[举舉][报報]|[举舉][报報](?:本章|送)/,
  /版[权權](?:[归歸][原]?作者|所有)|本站(?:所有|所收|小[说說]|[内內]容|作品)|(?:章[节節]|小[说說]|作品|[内內]容).{0,12}[网網]友(?:上[传傳]|[发發]表)|ICP[备備]|copyright\s*(?:©|\(c\)|\S{0,5}\s*\d{4})|all rights reserved/i,
  /^(?:read|find|visit|get) .{0,60}(?:latest|updated|more|free|fast).{0,40}(?:novels?|chapters?).{0,30}(?:at|on|only) \S+\.\w{2,4}|^visit \S+\.[a-z]{2,4}\b.{0,80}$/i,
  /if you find any errors .{0,80}(?:let us know|report)|(?:tap|use) .{0,40}(?:arrow|left|right).{0,20}keys? .{0,40}chapter|^(?:report (?:chapter|error)|advertisements?|sponsored(?: content)?|remove ads.*)$/i,
];
const LOADING =
  /^.{0,20}(?:正在(?:加[载載]|[载載]入|手打)|(?:加[载載]|[载載]入)中|loading|please wait|[请請]稍[候等后後]|(?:[开開][启啟]|启用|enable).{0,10}javascript).{0,60}$/i;
const LONGEST_NOISE = 240;
// Stands between the title and the text.
const FACTS =
  /^(?:[Cc]hapter [Tt]ext|正文|(?:[Aa]uthor|[Uu]pdated|[Pp]osted)\s*(?::| on ).{0,80}|.{0,40}(?:作者|更新(?:[时時][间間])?|字[数數]|[发發]布[时時]?[间間]?)\s*[:：].{0,60}|(?:.{0,60}\d\s*字\s*)?\d{4}[-/.]\d{1,2}[-/.]\d{1,2}[\d\s:]*)$/;

// "Home > The Book > Chapter 1"
const CRUMBS = /^[^。！？!?]{1,30}\s*(?:[>›»→]|\s\/\s)/;

function isNoise(text) {
  // Sites speak to the reader, never of him or her.
  if (text.length > LONGEST_NOISE || /(?<!其)[他她]/.test(text)) return false;
  // Addresses hide in wide letters.
  const plain = /[Ａ-Ｚａ-ｚ]/.test(text) ? text.normalize("NFKC") : text;
  return NOISE.some((pattern) => pattern.test(plain));
}

// "上一章 目录 下一章" without their links. What a novel says ends otherwise.
const BUTTON = /^(?:[点點]此[报報][错錯]|加入[书書][签籤架]|[书書][签籤架]|首[页頁]|推[荐薦]本[书書]|投推[荐薦]票|home|index|or)$/;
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
  for (let found = linked; found && text; ) {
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

const kindOf = (box) => box.name + " " + box.marks.replace(/\d+/g, "");

export function findText(page, chapterTitle) {
  // What a box has in its own lines and in those right beneath it: paragraphs make a text, comments don't.
  const own = new Map();
  const whole = new Map();
  const add = (map, box, value) => map.set(box, (map.get(box) || 0) + value);
  let total = 0;
  for (const line of page.lines) {
    if (isLinked(line) || isNoise(line.text) || FACTS.test(line.text)) continue;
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
  const heading = bare(chapterTitle);
  const buttons = page.links.filter((link) => link.title && isButton(link.label)).map((link) => link.title);
  for (const line of page.lines) {
    let box = line.box;
    let isOut = false;
    for (; box && !parts.has(box); box = box.parent)
      isOut = isOut || isForeign(box) || /^(?:nav|footer|button)$/.test(box.name);
    if (!box || isOut) continue;
    const rest = withoutButtons(line, buttons);
    const { text } = rest;
    if (!text || isLinked(rest) || isNoise(text) || isRow(text)) continue;
    if (lines.length < 3 && (FACTS.test(text) || (line.linked && CRUMBS.test(text)))) continue;
    // Each page of a chapter repeats its title.
    if (lines.length < 3 && heading && text.length < 100 && bare(text) === heading) continue;
    if (/^[(（]?\s*第?\s*[(（]?\d{1,3}\s*[/／]\s*\d{1,3}[)）]?\s*[页頁]?\s*[)）]?$/.test(text)) continue;
    lines.push(text);
  }
  const length = lines.reduce((sum, line) => sum + line.length, 0);
  if (length < 120 && lines.some((line) => LOADING.test(line))) return { lines: [], length: 0, isNamed: false };
  // The place for the text is still empty: what was found stands around it.
  const isNamed = OWN.test(best.marks) || best.name === "article";
  if (!isNamed && length < 300 && page.boxes.some((box) => OWN.test(box.marks) && !whole.get(box)))
    return { lines: [], length: 0, isNamed };
  return { lines, length, isNamed };
}

// A title without the number of its page.
export const bare = (title) =>
  String(title || "")
    .replace(/[(（[【]\s*第?\s*\d{1,3}\s*(?:[/／]\s*\d{1,3})?\s*[页頁]?\s*[)）\]】]\s*$/, "")
    .replace(/\s+/g, "")
    .toLowerCase();
