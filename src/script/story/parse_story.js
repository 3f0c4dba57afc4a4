// The script for pages in a browser.
import { storyOf } from "./story.js";

globalThis.parseStory = (document, address) => JSON.stringify(storyOf(document, address));
