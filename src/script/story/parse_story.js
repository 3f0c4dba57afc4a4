// The script for pages in a browser.
import { storyOf } from "./story.js";

// Sites hide sentences that only copies show.
function isUnseen(element) {
  const style = getComputedStyle(element);
  if (style.display === "none" || style.fontSize === "0px") return true;
  if (style.position !== "absolute" && style.position !== "fixed") return false;
  const { right, bottom } = element.getBoundingClientRect();
  return right + scrollX < 0 || bottom + scrollY < 0;
}

globalThis.parseStory = (document, address) => JSON.stringify(storyOf(document, address, { isUnseen }));
