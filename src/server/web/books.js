// The shelf with its groups, or the reading history: <reader-books kind="book"> or kind="read".
import 'mdui/components/button.js';
import 'mdui/components/button-icon.js';
import 'mdui/components/chip.js';
import 'mdui/components/text-field.js';
import { html, nothing } from 'lit';
import { ask, webLink } from './api.js';
import { askDelete, attempt } from './dialogs.js';
import './groups.js';
import { t } from './texts.js';
import { View } from './view.js';

const pageSize = 60;

class ReaderBooks extends View {
  static properties = {
    kind: {},
    books: { state: true },
    total: { state: true },
    groups: { state: true },
    group: { state: true },
  };

  constructor() {
    super();
    this.books = [];
    this.groups = [];
    this.keyword = '';
    this.loads = 0;
  }

  connectedCallback() {
    super.connectedCallback();
    this.reload = () => attempt(() => this.load());
    addEventListener('library-changed', this.reload);
    this.reload();
  }

  disconnectedCallback() {
    super.disconnectedCallback();
    removeEventListener('library-changed', this.reload);
  }

  async load(current = 1) {
    const load = ++this.loads;
    if (this.kind === 'book' && current === 1) {
      this.groups = (await ask('GET', 'group/list')).list;
      // It may have been deleted.
      if (!this.groups.some(group => group.groupId === this.group))
        this.group = undefined;
    }
    const { list, total } = await ask('POST', `${this.kind}/list`, { current, size: pageSize, name: this.keyword, group: this.group });
    // A later search may have been faster.
    if (load !== this.loads)
      return;
    const known = new Set(current === 1 ? [] : this.books.map(book => book.bookUrl));
    this.books = [...(current === 1 ? [] : this.books), ...list.filter(book => !known.has(book.bookUrl))];
    this.total = total;
  }

  search(keyword) {
    this.keyword = keyword;
    clearTimeout(this.typing);
    this.typing = setTimeout(this.reload, 250);
  }

  choose(group) {
    this.group = group;
    this.reload();
  }

  get chosen() {
    return this.pickedOf(this.books.map(book => book.bookUrl));
  }

  async deletePicked() {
    const ids = this.chosen;
    const question = this.kind === 'book' ? 'server_page_deleteBooks' : 'server_page_deleteHistory';
    if (await askDelete(t(question, ids.length)))
      await this.change(`${this.kind}/delete`, { ids });
  }

  async change(path, body) {
    if (await attempt(() => ask('POST', path, body)))
      this.unpick();
    this.reload();
  }

  render() {
    return html`
      <div class="row">
        <mdui-text-field class="grow" variant="outlined" type="search" icon="search" clearable label=${t('common_search')}
          @input=${event => this.search(event.target.value)} @clear=${() => this.search('')}></mdui-text-field>
      </div>
      ${this.kind === 'book' ? this.renderGroups() : nothing}
      ${this.total === 0 ? html`<p class="empty">${t(this.keyword ? 'server_page_noHit' : 'empty_title_common')}</p>` : nothing}
      <div class="books">${this.books.map(book => this.renderBook(book))}</div>
      ${this.books.length < this.total
        ? html`<mdui-button class="more" variant="text"
            @click=${() => attempt(() => this.load(Math.floor(this.books.length / pageSize) + 1))}>${t('server_page_more')}</mdui-button>`
        : nothing}
      ${this.chosen.length ? this.renderPicked(this.chosen) : nothing}`;
  }

  renderGroups() {
    // A selectable chip turns its mark over by itself, after the group is chosen.
    const chip = (id, name) => html`
      <mdui-chip ?selected=${this.group === id} @click=${() => this.choose(id)}>${name}</mdui-chip>`;
    return html`
      <div class="chips">
        ${chip(undefined, t('group_all'))}
        ${this.groups.map(group => chip(group.groupId, group.groupName))}
        <mdui-chip icon="edit" @click=${() => this.querySelector('reader-groups').open()}>${t('group_manage')}</mdui-chip>
      </div>
      <reader-groups .groups=${this.groups}></reader-groups>`;
  }

  renderBook(book) {
    const cover = webLink(book.customCoverUrl) ?? webLink(book.coverUrl);
    return html`
      <button class="book" role="checkbox" aria-checked=${this.picked.has(book.bookUrl)} @click=${() => this.pick(book.bookUrl)}>
        <span class="cover">
          <span>${book.name}</span>
          ${cover
            ? html`<img src=${cover} alt="" loading="lazy" referrerpolicy="no-referrer" @error=${event => (event.target.hidden = true)}>`
            : nothing}
          <mdui-icon name="check_circle"></mdui-icon>
        </span>
        <span class="name">${book.name}</span>
        <span class="hint">${this.kind === 'read' ? book.durChapterTitle : book.author}</span>
      </button>`;
  }

  renderPicked(chosen) {
    return html`
      <div class="picked">
        <span class="grow">${t('server_page_count', chosen.length)}</span>
        ${this.kind === 'book'
          ? html`<mdui-button variant="text" icon="folder_open" @click=${async () => {
              const group = await this.querySelector('reader-groups').choose();
              if (group !== undefined)
                await this.change('book/move', { books: chosen, group });
            }}>${t('group_label')}</mdui-button>`
          : nothing}
        <mdui-button variant="text" icon="delete" @click=${this.deletePicked}>${t('common_delete')}</mdui-button>
        <mdui-button-icon icon="close" aria-label=${t('common_cancel')} title=${t('common_cancel')} @click=${this.unpick}></mdui-button-icon>
      </div>`;
  }
}
customElements.define('reader-books', ReaderBooks);
