// Which elements a page's style sheets hide. Sites put sentences there that only copies show.

// Not what is invisible or transparent: many pages show their text bit by bit.
const OUT_OF_SIGHT = /display\s*:\s*none|font-size\s*:\s*0(?![.\d])|(?:left|top|text-indent)\s*:\s*-\d{3,}/i;
// What holds for some windows or for printing only.
const CONDITIONS = /@[^{};]+\{(?:[^{}]*\{[^{}]*\})*[^{}]*\}/g;
const LONGEST = 300000;
const MOST_RULES = 5000;
const MOST_ALIKE = 20;

const partsOf = (compound) => compound.match(/[.#]?[\w\u0080-\uffff-]+/g) || [];

// Of the rules that hide something.
function hidingSelectors(text) {
  const css = text
    .slice(0, LONGEST)
    .replace(/\/\*[^]*?(?:\*\/|$)/g, "")
    .replace(CONDITIONS, "");
  const found = [];
  let count = 0;
  // It begins only behind a brace: some sites answer with a page instead of a sheet, and fonts are long texts without one.
  for (const [, selectors, declarations] of css.matchAll(/(?<![^{}])([^{}]+)\{([^{}]*)\}/g)) {
    if (++count > MOST_RULES) break;
    if (OUT_OF_SIGHT.test(declarations)) found.push(selectors);
  }
  return found;
}

// What is to be known of a sheet that many pages share.
export const hidingRules = (text) =>
  hidingSelectors(text)
    .map((selectors) => selectors.trim() + "{display:none}")
    .join("\n");

export class Styles {
  constructor() {
    // By the last part of their selectors.
    this.hidden = new Map();
  }

  read(text) {
    for (const selectors of hidingSelectors(text)) {
      for (const selector of selectors.toLowerCase().split(",")) {
        const compounds = selector
          .replace(/\s*>\s*/g, " ")
          .trim()
          .split(/\s+/);
        if (!compounds.every((compound) => /^[.#\w\u0080-\uffff-]+$/.test(compound))) continue;
        const own = partsOf(compounds.pop());
        const key = own[own.length - 1];
        const known = this.hidden.get(key) || [];
        if (known.length < MOST_ALIKE) this.hidden.set(key, known.concat({ own, above: compounds.map(partsOf) }));
      }
    }
  }

  // `marks` are the element's classes and its id, `parent` the box around it.
  hides(name, classes, id, parent) {
    if (!this.hidden.size) return false;
    const marks = new Set([name, ...classes.split(/\s+/).map((each) => "." + each), "#" + id]);
    const isIn = (parts) => {
      for (let box = parent; box; box = box.parent)
        if (parts.every((part) => box.name === part || box.marks.split(" ").includes(part.slice(1)))) return true;
      return false;
    };
    for (const mark of marks) {
      if ((this.hidden.get(mark) || []).some(({ own, above }) => own.every((part) => marks.has(part)) && above.every(isIn)))
        return true;
    }
    return false;
  }
}
