// The page that the program serves to browsers on other devices.
import 'mdui/mdui.css';
import 'mdui/components/button.js';
import 'mdui/components/circular-progress.js';
import 'mdui/components/icon.js';
import 'mdui/components/tab.js';
import 'mdui/components/tabs.js';
import { setColorScheme } from 'mdui/functions/setColorScheme.js';
import { html, nothing } from 'lit';
import './page.css';
import { ask, Lost, Refused } from './api.js';
import './books.js';
import './sends.js';
import './sites.js';
import './sources.js';
import { t } from './texts.js';
import { View } from './view.js';

setColorScheme('#674f55');
document.title = t('common_appName');

const tabs = [
  ['shelf', 'home_shelf', 'auto_stories'],
  ['history', 'shelf_readHistory', 'history'],
  ['sites', 'mine_main_favorite', 'star'],
  ['sources', 'home_source', 'language'],
];

class ReaderPage extends View {
  static properties = { state: { state: true }, tab: { state: true } };

  constructor() {
    super();
    this.state = 'asking';
    this.tab = 'shelf';
  }

  connectedCallback() {
    super.connectedCallback();
    this.enter();
  }

  async enter() {
    this.state = 'asking';
    try {
      await ask('GET', 'group/list');
      this.state = 'in';
    } catch (error) {
      this.state = error instanceof Refused ? 'refused' : 'lost';
    }
  }

  render() {
    if (this.state !== 'in')
      return this.renderDoor();
    return html`
      <mdui-tabs class="tabs" full-width .value=${this.tab} @change=${event => (this.tab = event.target.value)}>
        ${tabs.map(([value, label, icon]) => html`<mdui-tab value=${value} icon=${icon}>${t(label)}</mdui-tab>`)}
      </mdui-tabs>
      <main>
        <div ?hidden=${this.tab !== 'shelf'}>
          <reader-sends></reader-sends>
          <reader-books kind="book"></reader-books>
        </div>
        ${this.tab === 'history' ? html`<reader-books kind="read"></reader-books>` : nothing}
        ${this.tab === 'sites' ? html`<reader-sites></reader-sites>` : nothing}
        ${this.tab === 'sources' ? html`<reader-sources></reader-sources>` : nothing}
      </main>`;
  }

  renderDoor() {
    const [icon, title, tips] = {
      asking: ['computer', 'server_page_ask', 'server_page_askTips'],
      refused: ['block', 'server_page_refused', 'server_page_refusedTips'],
      lost: ['wifi_off', 'server_page_lost', 'server_page_lostTips'],
    }[this.state];
    return html`
      <div class="door ${this.state}">
        <mdui-icon name=${icon}></mdui-icon>
        <h1>${t(title)}</h1>
        <p>${t(tips)}</p>
        ${this.state === 'asking'
          ? html`<mdui-circular-progress></mdui-circular-progress>`
          : html`<mdui-button @click=${this.enter}>${t('common_clickRetry')}</mdui-button>`}
      </div>`;
  }
}
customElements.define('reader-page', ReaderPage);
