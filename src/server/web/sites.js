// The favourite sites.
import 'mdui/components/button.js';
import 'mdui/components/button-icon.js';
import 'mdui/components/dialog.js';
import 'mdui/components/text-field.js';
import { html, nothing } from 'lit';
import { ask, idOf, webLink } from './api.js';
import { askDelete, askSave, attempt, tell } from './dialogs.js';
import { t } from './texts.js';
import { View } from './view.js';

class ReaderSites extends View {
  static properties = { sites: { state: true }, edited: { state: true } };

  connectedCallback() {
    super.connectedCallback();
    this.load();
  }

  load() {
    return attempt(async () => (this.sites = (await ask('GET', 'site/list')).list));
  }

  get typed() {
    return [...this.querySelectorAll('mdui-dialog mdui-text-field')].map(field => field.value.trim());
  }

  async leave() {
    const { name = '', url = '' } = this.edited;
    const isChanged = this.typed.join('\n') !== `${name}\n${url}`;
    const answer = isChanged ? await askSave() : 'drop';
    if (answer === 'drop')
      this.edited = undefined;
    else if (answer === 'save')
      await this.save();
  }

  async save() {
    const [name, url] = this.typed;
    if (!webLink(url))
      return tell(t('form_invalidUrl'));
    const { id } = this.edited;
    const saved = await attempt(() => (id ? ask('PUT', `site/${idOf(id)}`, { name, url }) : ask('POST', 'site', { name: name || url, url })));
    if (saved)
      this.edited = undefined;
    await this.load();
  }

  async deleteSite(site) {
    if (await askDelete(t('server_page_deleteSite', site.name)))
      await attempt(() => ask('DELETE', `site/${idOf(site.id)}`));
    await this.load();
  }

  render() {
    return html`
      <div class="row">
        <span class="grow"></span>
        <mdui-button variant="tonal" icon="add" @click=${() => (this.edited = {})}>${t('mine_fav_add')}</mdui-button>
      </div>
      ${this.sites?.length === 0 ? html`<p class="empty">${t('empty_title_common')}</p>` : nothing}
      <ul class="entries">
        ${this.sites?.map(site => html`
          <li class="entry">
            <a class="grow" href=${webLink(site.url) ?? nothing} target="_blank" rel="noopener noreferrer">
              <span class="name">${site.name}</span>
              <span class="hint">${site.url}</span>
            </a>
            <mdui-button-icon icon="edit" aria-label=${t('common_edit')} title=${t('common_edit')} @click=${() => (this.edited = site)}></mdui-button-icon>
            <mdui-button-icon icon="delete" aria-label=${t('common_delete')} title=${t('common_delete')} @click=${() => this.deleteSite(site)}></mdui-button-icon>
          </li>`)}
      </ul>
      ${this.edited ? this.renderForm() : nothing}`;
  }

  renderForm() {
    return html`
      <mdui-dialog open headline=${t(this.edited.id ? 'mine_fav_edit' : 'mine_fav_add')} @keydown=${event => event.key === 'Escape' && this.leave()}>
        <div class="fields">
          <mdui-text-field variant="outlined" label=${t('site_nameLabel')} value=${this.edited.name ?? ''}></mdui-text-field>
          <mdui-text-field variant="outlined" type="url" required label=${t('site_urlLabel')} placeholder="https://"
            value=${this.edited.url ?? ''}></mdui-text-field>
        </div>
        <mdui-button slot="action" variant="text" @click=${this.leave}>${t('common_cancel')}</mdui-button>
        <mdui-button slot="action" variant="text" @click=${this.save}>${t('common_save')}</mdui-button>
      </mdui-dialog>`;
  }
}
customElements.define('reader-sites', ReaderSites);
