// Reads a document once: its lines of text, its links and menus, and the boxes that hold them. It needs no more of a document
// than `childNodes` and `getAttribute`.
import { keyOf, partsOf, resolve } from "./address.js";
import { shifted } from "./shifted.js";
import { Styles } from "./styles.js";
import { CONTENTS, NEWEST, plainLabel } from "./words.js";

const words = (text) => new Set(text.split(" "));
const SKIPPED = words(
  "title script style noscript template svg math iframe object embed canvas video audio textarea head input map",
);
const BLOCKS = words(
  "address article aside blockquote body center dd details dialog div dl dt fieldset figcaption figure footer form h1 h2 h3 h4 " +
    "h5 h6 header hr html li main nav ol p pre section summary table tbody td tfoot th thead tr ul",
);
const HEADINGS = words("h1 h2 h3 h4 h5 h6 dt th caption legend summary");
const LISTS = words("ul ol dl table");

// Nobody reads a page with more.
const MOST_NODES = 600000;
const MOST_LINKS = 30000;
const LONGEST_LABEL = 300;
// What is nested deeper, in pages that never close their tags, counts as one box.
const DEEPEST = 100;

const HIDDEN = /display\s*:\s*none|visibility\s*:\s*hidden|font-size\s*:\s*0(?![.\d])|opacity\s*:\s*0(?![.\d])/i;
// Text without a line break between its paragraphs is indented instead.
const INDENT = /[\u3000\u00a0\u2002\u2003\u2009]{2,}/;
const LINE_OR_INDENT = /\n|[\u3000\u00a0\u2002\u2003\u2009]{2,}/;
// Short labels are spread out to the width of longer ones: "作    者：".
const SPREAD_LABEL = /[作著][^\S\n]+者|[类類][^\S\n]+[别別型]|分[^\S\n]+[类類]|[简簡][^\S\n]+介/g;
const INVISIBLE = /[\u00ad\u200b-\u200f\u2060\ufeff]/g;
const SENTENCE_END = /[。！？…”」』!?."'）)]\s*$/;
const JUMP = /location(?:\.href)?\s*=\s*["']([^"']+)["']|(?:location\.(?:assign|replace)|window\.open)\(\s*["']([^"']+)["']/;

// Stand behind a paragraph: how many have said something about it.
const COUNTERS = /(?:^|[\s_-])(?:review|comment|para-?comment|segment-?count)(?:$|[\s_-])/;

// Beside a chapter's title, within its link.
const ASIDE_TITLE = /(?:^|[\s_-])(?:date|time|day|ago|update\w*|words?|count)(?:$|[\s_-])/;

// Some sites draw single characters, so that copies lack them. Each stands behind this sign until the line is whole.
const DRAWN = "\ue000";
const LARGEST_CHARACTER = 60;

// What a small picture stands for.
function characterOf(element, alt) {
  const style = attribute(element, "style");
  const sizes = ["width", "height"].map((side) => {
    const styled = new RegExp(`(?:^|[^-\\w])${side}\\s*:\\s*([\\d.]+)px`, "i").exec(style);
    return parseFloat(styled ? styled[1] : attribute(element, side));
  });
  if (HIDDEN.test(style) || sizes.some((size) => size <= 2 || size > LARGEST_CHARACTER)) return "";
  return Array.from(alt).length === 1 ? alt : "□";
}

// Only what stands within a sentence is a character of it: others are marks beside a text, or pictures for themselves.
function withCharacters(line) {
  if (!line.text.includes(DRAWN)) return line.text;
  const text = line.text.replace(/\s+/g, " ").trim();
  const plain = text.replace(/\ue000[^]/gu, "");
  const isSentence = !line.linked && /[，。！？；、…“”「」]/.test(plain);
  const isInside = (before, behind) =>
    /\S$/.test(before) && /^\S/.test(behind) ? !line.linked : isSentence && (before ? !SENTENCE_END.test(before) : /^\S/.test(behind));
  return text.replace(/(?:\ue000[^])+/gu, (drawn, at) =>
    isInside(text.slice(0, at), text.slice(at + drawn.length)) ? drawn.replaceAll(DRAWN, "") : "",
  );
}

const nameOf = (node) => String(node.localName || "").toLowerCase();
const attribute = (node, name) => String(node.getAttribute(name) || "");
const isLoose = (text) => {
  const lines = text.split("\n").filter((line) => line.trim());
  return lines.length > 2 && lines.filter((line) => SENTENCE_END.test(line)).length > 0.8 * lines.length;
};

// Some pages have parts of their head at the top of their body.
function readHead(page, root) {
  const nodes = [root];
  for (let i = 0; i < nodes.length; ++i) {
    const node = nodes[i];
    const name = nameOf(node);
    if (name === "title") page.title = page.title || textOf(node);
    else if (name === "meta") {
      const key = (attribute(node, "property") || attribute(node, "name")).toLowerCase();
      if (key && !page.metas[key]) page.metas[key] = attribute(node, "content").trim();
    } else if (name === "base") page.base = resolve(page.address, attribute(node, "href")) || page.base;
    else if (name === "link") page.relations[attribute(node, "rel").toLowerCase()] = attribute(node, "href");
    else if (name === "script" && /ld\+json/i.test(attribute(node, "type"))) page.data.push(textOf(node));
    else if (node === root || name === "html" || name === "head" || name === "body") {
      for (const child of Array.from(node.childNodes || [])) if (child.nodeType === 1) nodes.push(child);
    }
  }
  for (const key of Object.keys(page.relations)) page.relations[key] = resolve(page.base, page.relations[key]);
}

function textOf(node) {
  let text = "";
  for (const child of Array.from(node.childNodes || [])) text += child.nodeType === 3 ? child.nodeValue : textOf(child);
  return text.replace(/\s+/g, " ").trim();
}

// Of an element that holds nothing else, or one other with it. Where its end tag is missing, it may hold the whole page.
function onlyTextOf(node) {
  for (let depth = 0; depth < 4; ++depth) {
    const nodes = Array.from(node.childNodes || []);
    if (nodes.length !== 1) return "";
    if (nodes[0].nodeType === 3) return String(nodes[0].nodeValue || "");
    [node] = nodes;
  }
  return "";
}

// The choices of a menu that lead somewhere. A script may put their values into the page's address.
function readMenu(page, element) {
  const choices = [];
  const add = (parent) => {
    for (const child of Array.from(parent.childNodes || []).slice(0, MOST_LINKS)) {
      if (nameOf(child) === "optgroup") add(child);
      if (nameOf(child) !== "option") continue;
      const value = attribute(child, "value");
      choices.push({
        title: textOf(child).slice(0, LONGEST_LABEL),
        value,
        href: /[/?]|\.\w/.test(value) ? resolve(page.base, value) : "",
        isCurrent: child.getAttribute("selected") !== null,
      });
    }
  };
  add(element);
  const current = choices.find((choice) => choice.isCurrent && /^\d+$/.test(choice.value));
  const place = current && new RegExp(`^(.*[/=_-])${current.value}(?![^/&._-])`).exec(page.address);
  for (const choice of place ? choices : []) {
    if (/^\d+$/.test(choice.value)) choice.href = place[1] + choice.value + page.address.slice(place[0].length);
  }
  if (choices.some((choice) => choice.href)) page.menus.push(choices.filter((choice) => choice.href));
}

class Reader {
  constructor(page, { isUnseen, sheets }) {
    this.page = page;
    this.styles = new Styles();
    if (sheets) this.styles.read(sheets);
    this.isUnseen =
      isUnseen || ((element, name, box) => this.styles.hides(name, attribute(element, "class"), attribute(element, "id"), box));
    this.line = null;
    // The heading above, while it holds: it may name the newest chapters, or all of them.
    this.section = null;
  }

  read(root) {
    const top = { name: "html", marks: "", parent: null, depth: 0, isHidden: false, isUnseen: false, isList: false };
    // Not by recursion: some pages never close a tag.
    const frames = [{ nodes: Array.from(root.childNodes || []), next: 0, box: top, link: null, isBlock: true }];
    for (let count = 0; frames.length && count < MOST_NODES && this.page.links.length < MOST_LINKS; ++count) {
      const frame = frames[frames.length - 1];
      if (frame.next < frame.nodes.length) {
        const inner = this.enter(frame.nodes[frame.next++], frame);
        if (inner) frames.push(inner);
      } else {
        frames.pop();
        if (frame.isBlock) this.leave(frame);
      }
    }
    this.endLine();
  }

  // What is to be read next, if the node has more than itself.
  enter(node, frame) {
    if (node.nodeType === 3) this.addText(String(node.nodeValue || ""), frame);
    const name = node.nodeType === 1 ? nameOf(node) : "";
    if (name === "style") this.styles.read(textOf(node));
    if (!name || SKIPPED.has(name)) return null;
    if (name === "br" || name === "hr") return this.endLine(frame.link);
    if (name === "img") return this.addImage(node, frame);
    if (name === "select") return readMenu(this.page, node);

    const isBlock = BLOCKS.has(name);
    if (isBlock) this.endLine(frame.link);
    const box = boxOf(node, name, isBlock, frame.box, frame.box.isUnseen || this.isUnseen(node, name, frame.box));
    if (box !== frame.box && box.marks) this.page.boxes.push(box);
    const small = name === "sup" || name === "sub" ? shifted(name, onlyTextOf(node)) : "";
    if (small) return this.addText(small, { box, link: frame.link });
    const link =
      name === "a" || name === "button" || node.getAttribute("onclick") !== null ? this.addLink(node, name, box) : null;
    const isApart =
      !isBlock && frame.link && (name === "time" || name === "small" || ASIDE_TITLE.test(attribute(node, "class")));
    if (frame.link && !isBlock) frame.link.text += isApart ? "\n" : PART;
    return { nodes: Array.from(node.childNodes || []), next: 0, box, link: link || frame.link, isBlock };
  }

  leave({ box, link }) {
    this.endLine(link);
    // A heading holds for the list behind it, not for what follows the box that has both.
    const { section } = this;
    if (section && box.depth < section.depth) this.section = section.isUsed ? null : { ...section, depth: box.depth };
  }

  addText(text, { box, link }) {
    const visible = text.replace(INVISIBLE, "").replace(SPREAD_LABEL, (label) => label.replace(/\s/g, ""));
    const hasOwnLines = box.name === "pre" || (visible.includes("\n") && isLoose(visible));
    visible.split(hasOwnLines ? LINE_OR_INDENT : INDENT).forEach((piece, i) => {
      if (i) this.endLine();
      if (link && link.text.length < 2000) link.text += piece;
      if (!piece || box.isHidden) return;
      this.line = this.line || { text: "", linked: 0, box };
      this.line.text += piece;
      if (link) this.line.linked += piece.trim().length;
    });
  }

  endLine(link) {
    if (link) link.text += "\n";
    const { line } = this;
    this.line = null;
    if (!line) return;
    line.text = withCharacters(line).replace(/\s+/g, " ").trim();
    if (!line.text) return;
    this.page.lines.push(line);
    if (line.text.length >= 60 || line.linked) return;
    const isNewest = NEWEST.test(line.text) && !/列表|目[录錄]/.test(line.text);
    const isContents = !isNewest && CONTENTS.test(line.text);
    const isHeading = HEADINGS.has(line.box.name) || /title|head|caption/.test(line.box.marks);
    if (isNewest || isContents || isHeading)
      this.section = { text: line.text, isNewest, isContents, depth: line.box.depth, isUsed: false };
  }

  addLink(element, name, box) {
    const jump = JUMP.exec(attribute(element, "onclick"));
    const hrefs = [
      name === "a" && attribute(element, "href"),
      jump && (jump[1] || jump[2]),
      attribute(element, "data-href"),
      attribute(element, "data-url"),
    ];
    const href = hrefs.map((each) => resolve(this.page.base, each)).find(Boolean) || "";
    if (!href && name !== "a" && name !== "button") return null;
    const { line, section } = this;
    const link = {
      text: "",
      hint: attribute(element, "title") || attribute(element, "aria-label"),
      marks: ["class", "id", "rel"]
        .map((key) => attribute(element, key))
        .join(" ")
        .toLowerCase(),
      href,
      box,
      isNewest: Boolean((section && section.isNewest) || (line && line.text.length < 60 && NEWEST.test(line.text))),
      isContents: Boolean(section && section.isContents),
      section: section ? section.text : "",
    };
    if (section) section.isUsed = true;
    if (href) this.page.links.push(link);
    return link;
  }

  addImage(element, { box, link }) {
    const src = ["data-original", "data-src", "src"]
      .map((key) => resolve(this.page.base, attribute(element, key)))
      .find(Boolean);
    const alt = attribute(element, "alt").trim();
    if (src && this.page.images.length < 1000) this.page.images.push({ src, alt, marks: attribute(element, "class"), box });
    if (link && !link.hint) link.hint = alt;
    const character = box.isHidden ? "" : characterOf(element, alt);
    if (link && character && /[\u3400-\u9fff]/.test(character)) link.text += character;
    if (!link && character) {
      this.line = this.line || { text: "", linked: 0, box };
      this.line.text += DRAWN + character;
    }
  }
}

// The element's own box, or that around it.
function boxOf(element, name, isBlock, parent, isUnseen) {
  const marks = (attribute(element, "class") + " " + attribute(element, "id")).toLowerCase().slice(0, LONGEST_LABEL).trim();
  const isHidden =
    parent.isHidden ||
    element.getAttribute("hidden") !== null ||
    HIDDEN.test(attribute(element, "style")) ||
    (!isBlock && (isUnseen !== parent.isUnseen || COUNTERS.test(marks)));
  if ((!isBlock || parent.depth >= DEEPEST) && isHidden === parent.isHidden) return parent;
  return { name, marks, parent, depth: parent.depth + 1, isHidden, isUnseen, isList: LISTS.has(name) };
}

// `isUnseen` says whether an element is out of sight, where something can tell it. Otherwise the page's own style sheets do, and
// `sheets`, the rules of those to which it links.
export function readPage(document, address, looks) {
  const page = {
    address,
    base: address,
    parts: partsOf(address),
    title: "",
    metas: {},
    relations: {},
    data: [],
    boxes: [],
    lines: [],
    links: [],
    menus: [],
    images: [],
  };
  const root = document.documentElement || document;
  readHead(page, root);
  new Reader(page, looks).read(root);
  page.title = (page.title || (page.lines.find((line) => line.box.name === "h1") || { text: "" }).text).slice(0, LONGEST_LABEL);
  for (const link of page.links) {
    link.title = titleOf(link);
    link.label = plainLabel(link.title);
    link.parts = partsOf(link.href);
    link.key = keyOf(link.href);
  }
  // Those that lead away from here.
  page.others = page.links.filter((link) => link.key !== keyOf(address));
  return page;
}

// Dates, counts and marks that stand inside a link, beside its title.
const EXTRA =
  /^(?:(?:更新|[发發]布)?(?:[时時][间間]|于)?[:：]?\s*\(?\d{2,4}[-/年.]\d{1,2}[-/月.]\d{1,2}.*|\d{1,2}[-/]\d{1,2}(?: \d\d:\d\d)?|\d+(?:\.\d+)?\s*[万萬kK]?\s*字|vip|new|hot|free|免[费費]|\d+ (?:second|minute|hour|day|week|month|year)s? ago|\d+\s?(?:秒|分[钟鐘]|小[时時]|天|周|[个個]?月|年)前|.{3,9} \d{1,2},? \d{4})$/i;
const DATE_BEHIND =
  /(.)\s*[(（[]?(?:更新(?:[时時][间間]|于)?[:：]?)?\s*(?:19|20)\d\d[-/年.]\d{1,2}[-/月.]\d{1,2}日?(?:\s*\d{1,2}:\d\d(?::\d\d)?)?[)）\]]?$/;

// Where an element begins within a line of a link: a title may go on there, or a mark follow.
const PART = "\u0001";

function withoutMarks(piece) {
  const parts = piece.split(PART).filter((part) => part.trim());
  while (parts.length > 1 && EXTRA.test(parts[parts.length - 1].trim())) parts.pop();
  return parts.join("");
}

function titleOf(link) {
  const pieces = link.text
    .split("\n")
    .map((piece) => withoutMarks(piece).replace(/\s+/g, " ").trim())
    .filter(Boolean);
  const kept = pieces.filter((piece) => !EXTRA.test(piece));
  let title = (kept.length ? kept : pieces).join(" ").replace(DATE_BEHIND, "$1").trim();
  const hint = link.hint.replace(/\s+/g, " ").trim();
  // Long titles are cut in the list and whole in the hint.
  const cut = /^(.{2,}?)\s*(?:\.{2,}|…+)$/.exec(title);
  if (!title || (cut && hint.includes(cut[1]))) title = cut ? hint.slice(hint.indexOf(cut[1])) : hint;
  return title.slice(0, LONGEST_LABEL);
}
