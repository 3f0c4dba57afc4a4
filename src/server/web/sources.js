// The book sources. There may be thousands: they come whole, and are shown as far as the user scrolls.
import 'mdui/components/button.js';
import 'mdui/components/button-icon.js';
import 'mdui/components/checkbox.js';
import 'mdui/components/switch.js';
import 'mdui/components/text-field.js';
import { html, nothing } from 'lit';
import { ask } from './api.js';
import { askDelete, attempt } from './dialogs.js';
import './source_form.js';
import './source_trial.js';
import { t } from './texts.js';
import { View } from './view.js';

const step = 100;

class ReaderSources extends View {
  static properties = {
    sources: { state: true },
    keyword: { state: true },
    shown: { state: true },
    edited: { state: true },
    tried: { state: true },
  };

  constructor() {
    super();
    this.keyword = '';
    this.shown = step;
  }

  connectedCallback() {
    super.connectedCallback();
    this.load();
  }

  load() {
    return attempt(async () => (this.sources = (await ask('GET', 'source/list')).list));
  }

  get hits() {
    const word = this.keyword.toLowerCase();
    return (this.sources ?? []).filter(source =>
      [source.bookSourceName, source.bookSourceUrl, source.bookSourceGroup].some(text => text?.toLowerCase().includes(word)));
  }

  get chosen() {
    return this.pickedOf(this.hits.map(source => source.bookSourceUrl));
  }

  async toggle(ids, enable) {
    await attempt(() => ask('POST', 'source/toggle', { ids, enable }));
    for (const source of this.sources)
      source.enabled = ids.includes(source.bookSourceUrl) ? enable : source.enabled;
    this.requestUpdate();
  }

  async deletePicked() {
    const ids = this.chosen;
    if (!(await askDelete(t('server_page_deleteSources', ids.length))))
      return;
    if (await attempt(() => ask('POST', 'source/delete', { ids })))
      this.unpick();
    await this.load();
  }

  render() {
    const hits = this.hits;
    const ids = this.chosen;
    return html`
      <div class="row">
        <mdui-text-field class="grow" variant="outlined" type="search" icon="search" clearable label=${t('source_search')}
          @input=${event => {
            this.keyword = event.target.value;
            this.shown = step;
          }} @clear=${() => (this.keyword = '')}></mdui-text-field>
        <mdui-button-icon variant="tonal" icon="add" aria-label=${t('shelf_addSource')} title=${t('shelf_addSource')} @click=${() => (this.edited = {})}></mdui-button-icon>
      </div>
      ${this.sources && !hits.length ? html`<p class="empty">${t(this.keyword ? 'server_page_noHit' : 'empty_title_common')}</p>` : nothing}
      <ul class="entries">${hits.slice(0, this.shown).map(source => this.renderSource(source))}</ul>
      ${hits.length > this.shown
        ? html`<mdui-button class="more" variant="text" @click=${() => (this.shown += step)}>${t('server_page_more')}</mdui-button>`
        : nothing}
      ${ids.length ? this.renderPicked(ids, hits) : nothing}
      ${this.edited
        ? html`<reader-source-form .source=${this.edited} @done=${event => {
            this.edited = undefined;
            if (event.detail)
              this.load();
          }}></reader-source-form>`
        : nothing}
      ${this.tried ? html`<reader-source-trial .source=${this.tried} @done=${() => (this.tried = undefined)}></reader-source-trial>` : nothing}`;
  }

  renderSource(source) {
    const url = source.bookSourceUrl;
    return html`
      <li class="entry">
        <mdui-checkbox .checked=${this.picked.has(url)} aria-label=${source.bookSourceName} @change=${() => this.pick(url)}></mdui-checkbox>
        <button class="grow" @click=${() => (this.edited = source)}>
          <span class="name">${source.bookSourceName}</span>
          <span class="hint">${[source.bookSourceGroup, url].filter(Boolean).join(' · ')}</span>
        </button>
        <mdui-button-icon icon="bug_report" aria-label=${t('source_debugging_source')} title=${t('source_debugging_source')} @click=${() => (this.tried = source)}></mdui-button-icon>
        <mdui-switch .checked=${source.enabled} aria-label=${t('common_enable')}
          @change=${event => this.toggle([url], event.target.checked)}></mdui-switch>
      </li>`;
  }

  renderPicked(ids, hits) {
    return html`
      <div class="picked">
        <span class="grow">${t('server_page_count', ids.length)}</span>
        <mdui-button-icon icon="select_all" aria-label=${t('source_select')} title=${t('source_select')} @click=${() => {
          hits.forEach(source => this.picked.add(source.bookSourceUrl));
          this.requestUpdate();
        }}></mdui-button-icon>
        <mdui-button variant="text" @click=${() => this.toggle(ids, true)}>${t('common_enable')}</mdui-button>
        <mdui-button variant="text" @click=${() => this.toggle(ids, false)}>${t('common_disable')}</mdui-button>
        <mdui-button variant="text" @click=${this.deletePicked}>${t('common_delete')}</mdui-button>
        <mdui-button-icon icon="close" aria-label=${t('common_cancel')} title=${t('common_cancel')} @click=${this.unpick}></mdui-button-icon>
      </div>`;
  }
}
customElements.define('reader-sources', ReaderSources);
