// What sites call things.

const NUMERALS = "\\d０-９〇零一二两兩三四五六七八九十百千万萬壹贰貳叁肆伍陆陸柒捌玖拾佰仟";
const UNITS = "章节節回话話篇集折幕";

const CHAPTER = new RegExp(
  `第\\s*[${NUMERALS}]+\\s*[${UNITS}卷]|^[${NUMERALS}]+\\s*[${UNITS}]` +
    "|\\b(?:chapter|chap|ch|episode|ep|part)\\b[.\\s#-]*(?:\\d|[ivxlc]+\\b|(?:one|two|three|four|five|six|seven|eight|nine|ten|eleven|twelve|[a-z]+teen|(?:twen|thir|for|fif)ty)\\b)" +
    "|^\\s*\\d{1,5}(?:\\s*[、.．:：)）—–-]|\\s|$)|^[一二三四五六七八九十百]+(?:[、.．:：\\s]|$)" +
    "|^(?:序章|序言|序幕|序$|序[\\s:：]|楔子|引子|引言|前言|尾[声聲]|[后後][记記]|番外|[终終]章|大[结結]局|外传|外傳|完本感言|上架感言)" +
    "|^(?:prologue|epilogue|preface|foreword|afterword|interlude|introduction|side story|bonus)\\b",
  "i",
);

export const isChapter = (title) => CHAPTER.test(title);

// The same for a page's title. A list may name its newest chapter behind its own name.
export function isChapterTitle(title) {
  const found = CHAPTER.exec(title);
  return Boolean(found) && !/最[新近]|目[录錄]|列表|章[节節]|latest|newest|contents/i.test(title.slice(0, found.index));
}

const DIGITS = "〇一二三四五六七八九";
const SAME = {
  零: "〇",
  两: "二",
  兩: "二",
  壹: "一",
  贰: "二",
  貳: "二",
  叁: "三",
  肆: "四",
  伍: "五",
  陆: "六",
  陸: "六",
  柒: "七",
  捌: "八",
  玖: "九",
  拾: "十",
  佰: "百",
  仟: "千",
  萬: "万",
};
const SCALES = { 十: 10, 百: 100, 千: 1000 };

function valueOf(text) {
  const plain = text.replace(/[０-９]/g, (digit) => String.fromCharCode(digit.charCodeAt(0) - 0xfee0));
  if (/^\d+$/.test(plain)) return Number(plain);
  let [all, part, digit, digits] = [0, 0, 0, ""];
  for (const sign of plain) {
    const numeral = SAME[sign] || sign;
    if (numeral === "万") [all, part, digit] = [(all + part + digit) * 10000, 0, 0];
    else if (SCALES[numeral]) [part, digit] = [part + (digit || 1) * SCALES[numeral], 0];
    else digit = /\d/.test(numeral) ? digit * 10 + Number(numeral) : DIGITS.indexOf(numeral);
    digits += /\d/.test(numeral) ? numeral : DIGITS.indexOf(numeral);
  }
  // "一二三" is written digit by digit.
  return /^\d+$/.test(digits) && !/[十百千万]/.test(plain) ? Number(digits) : all + part + digit;
}

const NUMBER = new RegExp(
  `第\\s*([${NUMERALS}]+)\\s*[${UNITS}]|^([${NUMERALS}]+)\\s*[${UNITS}]|\\b(?:chapter|chap|ch|episode|ep)\\b[.\\s#-]*(\\d+)` +
    "|^\\s*(\\d{1,5})(?!\\d)",
  "i",
);

// The number in a chapter's title; -1 without one.
export function numberOf(title) {
  const found = NUMBER.exec(title);
  const number = found ? valueOf(found[1] || found[2] || found[3] || found[4]) : -1;
  return number >= 0 && number < 1e6 ? number : -1;
}

// Above the few newest chapters, and above all of them.
export const NEWEST =
  /最新(?:章[节節]|更新|[发發]布)|最近(?:更新|章[节節])|最后更新|最後更新|新章[节節]|更新(?:至|到)|\b(?:latest|newest|recent)\b/i;
export const CONTENTS =
  /目[录錄次]|正文|全部章|所有章|章[节節]列表|全文|第.{1,8}卷|^.{1,20}卷$|\b(?:contents|chapters|chapter list|volume|book) ?\d*\b/i;

// Buttons that lead to a chapter without naming it.
export const ACTION =
  /^(?:(?:立即|[开開]始|在[线線]|[点點][击擊]|免[费費]|[继繼][续續]|全文|直接|[从從][头頭]|我要|手[机機])*[阅閱]?[读讀](?:全文|本[书書]|小[说說]|此[书書]|第一章)?|加入.{0,3}(?:[书書][架签籤]|收藏)|推[荐薦](?:本[书書]|票|投票)?|投.{0,2}(?:推[荐薦]|月)票|下[载載](?:本[书書]|全文|txt|app)?|txt.{0,4}|start reading|read(?: now| first| last| latest| online)|continue(?: reading)?|begin reading|(?:first|last|latest) chapter|(?:first|last)(?: page)?|[首尾末][页頁]|第一章[节節]|最新章[节節]?|最[后後]一章|更多(?:章[节節]|小[说說])?|more(?: chapters)?|(?:展[开開]|查看|[点點][击擊]|[显顯]示)(?:全部|更多|所有|完整|目|章).*)$/i;

// Texts of links as they compare: without arrows, brackets and blanks.
export const plainLabel = (text) =>
  text
    .toLowerCase()
    .replace(/[\s\u00a0<>«»‹›←→↑↓⇐⇒◀▶►◄|\[\]【】()（）{}:：·•*&;_"“”.。…-]+/g, " ")
    .trim();

export const NEIGHBOURS = {
  prevChapter:
    /^(?:上|前)\s?[一1壹个個]\s?[章节節回话話篇集]|^[上前](?:章[节節]?|回)$|^prev(?:ious)? (?:chapter|part|episode|section)\b/,
  nextChapter:
    /^(?:下|[后後])\s?[一1壹个個]\s?[章节節回话話篇集]|^[下后後](?:章[节節]?|回)$|^next (?:chapter|part|episode|section)\b/,
  prevPage: /^(?:上|前)\s?[一1壹]?\s?[页頁]|^(?:prev(?:ious)?|back|older) ?page/,
  nextPage: /^(?:下|[后後])\s?[一1壹]?\s?[页頁]|^next ?page|^本章未完|^[继繼][续續][阅閱][读讀]$/,
  // English sites say no more than this.
  prev: /^(?:prev|previous|前へ|前の話)$|^prev(?:ious)? (?:chapter|part|ch) ?\d/,
  next: /^(?:next|次へ|次の話)$|^next (?:chapter|part|ch) ?\d/,
};

export const TOC =
  /^(?:返回|回到?|查看|打[开開]|[点點][击擊]查看|[阅閱][读讀])?\s?(?:本[书書]|全部|所有|完整|章[节節]|小[说說]|作品|[书書]籍|全文)*的?(?:目[录錄次]|章[节節]列表|章[节節]目[录錄]|列表)[页頁]?$|^(?:(?:full(?: page)?|back to|return to|view|go to)? ?(?:the )?(?:table of contents|contents|toc|chapter list|chapter index|chapters|all chapters|index|fiction index))$/;
export const BOOK_PAGE =
  /^(?:返回|回到?)\s?(?:[书書][页頁目]|[书書]籍|本[书書]|小[说說]|作品|封面|[详詳]情|上一[级級])[页頁首]*$|^(?:[书書][页頁]|[书書]籍首[页頁]|[书書]籍[详詳]情|小[说說]首[页頁]|作品[页頁]|封面)$|^(?:back to (?:book|novel|story|fiction)|(?:book|novel|story|fiction) (?:page|info|home))$/;
export const MORE_TOC =
  /^目[录錄次].{0,12}$|共\s?\d+\s?[章节節回]|(?:全部|所有|更多|完整|余下|剩余|其他)\s?(?:的)?\s?(?:\d+)?\s?(?:章|目[录錄])|(?:all|more|full) (?:list of )?(?:\d+ )?(?:chapters|contents|chapter list)/;

// Links that lead through a book without being a part of it.
export const isButton = (label) =>
  TOC.test(label) || BOOK_PAGE.test(label) || (label.length < 20 && Object.values(NEIGHBOURS).some((pattern) => pattern.test(label)));
