// The program's texts, in the browser's language. The build puts in those that the page names.
import texts from 'reader-texts';

const locale = (() => {
  for (const language of navigator.languages ?? [navigator.language]) {
    if (/^zh\b.*(hant|hk|tw|mo)/i.test(language))
      return 'zh_HK';
    if (/^zh\b/i.test(language))
      return 'zh_CN';
    if (/^en\b/i.test(language))
      return 'en_US';
  }
  return 'en_US';
})();
document.documentElement.lang = { zh_CN: 'zh-CN', zh_HK: 'zh-HK', en_US: 'en' }[locale];

// "@m" in a text stands for the value, and "{book|books}" for the first word where that is 1.
export const t = (key, value = '') => (texts[key]?.[locale] ?? key)
  .replace(/\{(.*?)\|(.*?)\}/g, (_, one, many) => (value === 1 ? one : many))
  .replace('@m', () => value);
