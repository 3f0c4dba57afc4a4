// The same for the text of a page, in an engine that has no document.
import "./atob.js";
import { parseDocument } from "htmlparser2";
import { Element } from "domhandler";
import { storyOf } from "./story.js";

// What a document's elements have and these lack.
Element.prototype.getAttribute = function (name) {
  const value = this.attribs[name];
  return value === undefined ? null : value;
};
Object.defineProperty(Element.prototype, "localName", { get() { return this.name; } });

globalThis.parseStoryWithHtml = (html, address) => JSON.stringify(storyOf(parseDocument(html), address));
