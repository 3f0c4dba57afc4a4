// The same for the text of a page, in an engine that has no document.
import "./atob.js";
import { DomHandler, Element } from "domhandler";
import { Parser } from "htmlparser2";
import { storyOf } from "./story.js";
import { hidingRules } from "./styles.js";

// What a document's elements have and these lack.
Element.prototype.getAttribute = function (name) {
  const value = this.attribs[name];
  return value === undefined ? null : value;
};
Object.defineProperty(Element.prototype, "localName", {
  get() {
    return this.name;
  },
});

globalThis.hidingRules = hidingRules;

globalThis.parseStoryWithHtml = (html, address, sheets) => {
  const handler = new DomHandler();
  // A link ends where the next one begins, also in lists whose tags are never closed.
  new Parser(handler).end(html.replace(/<a\s/gi, "</a>$&"));
  return JSON.stringify(storyOf(handler.root, address, { sheets }));
};
