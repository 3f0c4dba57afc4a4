// The same as `parseStory` for the text of a page, in an engine that has no document. Null for now.
window.parseStoryWithHtml = function (html, url) {
  return null;
};
