// Tells what sites put between the sentences of a novel. It must name the site, an address, the reader's bookmark or the
// page's own buttons: "请记住：" alone may be said in any story.
import { siteNames, titleParts } from "./names.js";
import { isChapter } from "./words.js";

// The patterns are written in simplified characters only.
const TRADITIONAL =
  "記閱讀書籤簽網說發點擊頁請機節錄歡載戶權歸錯誤報舉無彈時間還沒結續繼內熱門薦關類為鍵驗證訪問碼統絡陸購買訂異維護試後刪頻務動";
const SIMPLIFIED =
  "记阅读书签签网说发点击页请机节录欢载户权归错误报举无弹时间还没结续继内热门荐关类为键验证访问码统络陆购买订异维护试后删频务动";
export const simplified = (text) => text.replace(/[\u4e00-\u9fff]/g, (sign) => SIMPLIFIED[TRADITIONAL.indexOf(sign)] || sign);

const ADDRESS =
  /https?[:：]\/*[\w-]+|w{3}\s?[.。]\s?[\w-]+|(?:^|[^\w.@-])(?:[\w-]+\s?[.。]\s?)+(?:com|net|org|cc|info|xyz|tw|la|me|top|vip|cn|tv|co)(?![\w-])/i;
const ONLY_ADDRESS = /^[\s(（【[「『]*(?:https?[:：]\/*)?(?:[\w-]+[.。])+[a-z]{2,4}(?:\/[\w/.-]*)?[\s)）】\]」』]*$/i;

// What a site asks of its readers, or says of itself.
const ASKS =
  /收藏|记住|牢记|首发|更新|最新|阅读|访问|浏览|网址|地址|域名|手机版|无弹窗|下载|搜索|百度|看小说|小说网|免费|无错|read|novel|visit|chapter|latest/i;
// Sites speak to the reader, never of somebody.
const TELLS = /(?<!其)[他她]/;

const NOISE = [
  /(?:收藏|记住|牢记|访问|浏览|关注)本(?:站|网|小说)|本(?:网?站|小说网)(?:网址|地址|域名|最新|手机|首发|无弹窗|提供|所有?(?:收|小说|作品|内容|章节)|小说|作品)/,
  /(?:加入|添加|放入|存入)(?:到|至|您的)*书[签架].{0,10}(?:方便|阅读|下次)|^[『【「[(（]?加入书[签架][』】」\])）]?$/,
  /喜欢.{1,60}请(?:大家|您|各位)?收藏[:：(（。！!]|请(?:大家|您|各位)?收藏(?:本书|本文|小说)|收藏(?:本书|本文)?.{0,4}(?:方便|以便).{0,6}阅读|ctrl\s*\+\s*d\b.{0,12}(?:收藏|书签)|(?:收藏|书签).{0,20}ctrl\s*\+\s*d\b/i,
  /天才一秒记住|一秒记住.{0,3}[【(（]|^最快更新.{1,40}最新章节[！!。]*$/,
  /请点击?下一?页继续阅读|[本这]章(?:未完|[还没]有|没有?(?:结束|完)).{0,12}(?:点击?|翻).{0,3}下一?页|^[(（【]?本章(?:未?完|结束)[)）】]?$|^[-—]*>>+$/,
  /[←→].{0,30}(?:翻页|返回|[上下]一?[章页]|目录)/,
  /章节(?:内容)?(?:错误|有误|报错|缺失).{0,16}(?:点此|点击|举报|报错|反馈|报送)|^[『【「[(（]?点[此击](?:报错|举报|报送)/,
  /(?:章节|小说|作品|内容).{0,12}网友(?:上传|发表)|ICP备|copyright\s*(?:©|\(c\)|\S{0,5}\s*\d{4})|all rights reserved/i,
  /^(?:热门|相关|同类|精彩|新书|本站)推荐$|^猜你喜欢$|^you may also like$/i,
  /if you find any errors .{0,80}(?:let us know|report)|(?:tap|use) .{0,40}(?:arrow|left|right).{0,20}keys? .{0,40}chapter|^(?:report (?:chapter|error)|advertisements?|sponsored(?: content)?|remove ads.*)$/i,
];

// At least one of these is in all of them; most sentences have none.
const MAY_BE = /[a-zA-Zａ-ｚＡ-Ｚ©←→>站网網藏签籤簽章页頁报報荐薦欢歡]|一秒/;

const LONGEST = 240;
const SENTENCES = /[^。！？!…]*[。！？!…]+[”』」）)】]*|[^。！？!…]+/g;

const escaped = (text) => text.replace(/[^\w\u0080-\uffff]/g, "\\$&");

// "第1章 灯_山海夜话_书屋": the site comes last, if the book is named before it.
function lastInTitle(title) {
  const parts = titleParts(title);
  const last = parts[parts.length - 1];
  const isBehindBook = parts.length > 2 || (parts.length === 2 && /^\S+\s+第/.test(parts[0]));
  return isBehindBook && last.length > 1 && last.length < 20 && !isChapter(last) ? [last] : [];
}

// Gives a function that takes a line and gives what the story says of it.
export function withoutNoise(page) {
  // "www.site.com" and "m.site.com" are one site.
  const host = page.parts[0].replace(/:\d+$/, "").replace(/^(?:www|m|wap|mobile)\./, "");
  const isOwnHost = /[a-z]\.[a-z]+$/.test(host) ? (text) => text.toLowerCase().includes(host) : () => false;
  const sites = siteNames(page).concat(lastInTitle(page.title));
  // Short ones may be words as well.
  const named = sites
    .concat(sites.map(simplified))
    .map((name) => (name.length > 2 ? escaped(name) : `[【(（]${escaped(name)}[)）】]`));
  const site = new RegExp(named.concat("[笔筆]趣[阁閣]").join("|"), "i");
  // A book's name may say anything.
  const titles = titleParts(page.title).filter((part) => part.length > 1 && !sites.includes(part));

  const isNoise = (sentence, isSaid) => {
    const text = simplified(sentence.normalize("NFKC").replace(/(?<=[a-z.]) (?=[a-z.] |[a-z.]$)/gi, ""));
    if (isOwnHost(text) || ONLY_ADDRESS.test(text)) return true;
    if (isSaid || TELLS.test(text)) return false;
    if (NOISE.some((pattern) => pattern.test(text.trim()))) return true;
    const rest = titles.reduce((left, title) => left.replace(simplified(title), ""), text);
    return (
      rest.length < 100 &&
      !/我(?!们)/.test(rest) &&
      ASKS.test(rest.replace(site, "")) &&
      (ADDRESS.test(text) || site.test(text))
    );
  };
  return (line) => {
    if (line.length > LONGEST * 4 || (!MAY_BE.test(line) && !site.test(line))) return line;
    // Dots in addresses end no sentence.
    const sentences = line.replace(/(?<=[\w])。(?=[a-z])/gi, ".").match(SENTENCES) || [];
    let isSaid = false;
    const kept = sentences.filter((sentence) => {
      const isQuoted = isSaid || /[“「]/.test(sentence);
      isSaid = /[“「][^”」]*$/.test(sentence) || (isSaid && !/[”」]/.test(sentence));
      return sentence.length > LONGEST || !isNoise(sentence, isQuoted);
    });
    return kept.length === sentences.length ? line : kept.join("").trim();
  };
}
