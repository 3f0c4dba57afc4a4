// What all views of the page share: they stand in the page itself, so that one style sheet holds for all. Their properties get
// their values in the constructor: fields of the class would hide the setters that draw the view anew. No method may have the
// name of one that elements have already: the page takes views away by their `remove`.
import { LitElement } from 'lit';

export class View extends LitElement {
  createRenderRoot() {
    return this;
  }

  constructor() {
    super();
    // The entries that the user has picked, by their keys. Some may be hidden by another group or search.
    this.picked = new Set();
  }

  // Of these, which are in view: what the buttons are about. Nothing happens to what nobody sees.
  pickedOf(listed) {
    return listed.filter(key => this.picked.has(key));
  }

  pick(key) {
    if (!this.picked.delete(key))
      this.picked.add(key);
    this.requestUpdate();
  }

  unpick() {
    this.picked.clear();
    this.requestUpdate();
  }
}
