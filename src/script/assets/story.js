// Reads a web page as a part of a book: its title, chapters, neighbour pages and text. Null says that the page holds
// nothing that can be read, which is what every page gets for now.
globalThis.parseStory = function (document, url) {
  return null;
};
