// The large button that sends books, and what became of each. Files can also be dropped anywhere on the page.
import 'mdui/components/button.js';
import 'mdui/components/button-icon.js';
import 'mdui/components/linear-progress.js';
import { html, nothing } from 'lit';
import { send } from './api.js';
import { t } from './texts.js';
import { View } from './view.js';

// An archive has an entry for each of its files.
const outcomeOf = results => {
  const counts = new Map();
  for (const { type, count } of results)
    counts.set(type, (counts.get(type) ?? 0) + count);
  return [...counts].map(([type, count]) => `${t('import_type_' + type)} ${count}`).join(', ');
};

class ReaderSends extends View {
  static properties = { dropping: { state: true } };

  constructor() {
    super();
    this.sends = [];
    this.running = false;
  }

  connectedCallback() {
    super.connectedCallback();
    const listen = (name, act) => addEventListener(name, event => {
      if (!event.dataTransfer?.types.includes('Files'))
        return;
      event.preventDefault();
      act(event);
    });
    listen('dragover', () => (this.dropping = true));
    listen('drop', event => {
      this.dropping = false;
      this.add(event.dataTransfer.files);
    });
    addEventListener('dragleave', event => {
      if (!event.relatedTarget)
        this.dropping = false;
    });
    addEventListener('beforeunload', event => {
      if (this.running)
        event.preventDefault();
    });
  }

  add(files) {
    this.sends = [...[...files].map(file => ({ file, share: 0, state: 'waiting' })), ...this.sends];
    this.run();
  }

  // One after another: the program takes each file as a whole.
  async run() {
    if (this.running)
      return;
    this.running = true;
    for (let next; (next = this.sends.find(each => each.state === 'waiting')); )
      await this.sendOne(next);
    this.running = false;
    this.requestUpdate();
    dispatchEvent(new Event('library-changed'));
  }

  async sendOne(entry) {
    const set = values => {
      Object.assign(entry, values);
      this.requestUpdate();
    };
    set({ state: 'sending', share: 0 });
    try {
      const { list, failures } = await send(entry.file, share => set({ share, state: share < 1 ? 'sending' : 'importing' }));
      const reasons = failures.map(text => text.replace(`${entry.file.name}: `, ''));
      set({ state: reasons.length ? 'failed' : 'done', text: [outcomeOf(list), ...reasons].filter(Boolean).join('\n') });
    } catch (error) {
      set({ state: 'failed', text: error.message });
    }
  }

  again(entry) {
    entry.state = 'waiting';
    this.requestUpdate();
    this.run();
  }

  render() {
    const hasMouse = matchMedia('(hover: hover) and (pointer: fine)').matches;
    return html`
      <section class="send">
        <mdui-button class="large" icon="upload" full-width @click=${() => this.querySelector('input').click()}>
          ${t('server_page_send')}
        </mdui-button>
        <p class="hint">${t(hasMouse ? 'server_page_sendDrop' : 'server_page_sendTips')}</p>
        <input type="file" multiple hidden @change=${event => {
          this.add(event.target.files);
          event.target.value = '';
        }}>
        ${this.sends.length ? html`<ul class="sends" aria-live="polite">${this.sends.map(entry => this.renderSend(entry))}</ul>` : nothing}
      </section>
      ${this.dropping ? html`<div class="drop"><mdui-icon name="upload"></mdui-icon>${t('server_page_drop')}</div>` : nothing}`;
  }

  renderSend(entry) {
    const isZip = /\.zip$/i.test(entry.file.name);
    const text = {
      waiting: t('server_page_waiting'),
      sending: `${Math.floor(entry.share * 100)}%`,
      importing: t(isZip ? 'server_page_backup' : 'server_page_importing'),
      done: `${t('server_page_sent')} · ${entry.text}`,
      failed: entry.text,
    }[entry.state];
    const icon = { done: 'check_circle', failed: 'error' }[entry.state] ?? 'description';
    return html`
      <li class=${entry.state}>
        <mdui-icon name=${icon}></mdui-icon>
        <div class="grow">
          <div class="name">${entry.file.name}</div>
          <div class="hint">${text}</div>
          ${entry.state === 'sending' ? html`<mdui-linear-progress value=${entry.share}></mdui-linear-progress>` : nothing}
          ${entry.state === 'importing' ? html`<mdui-linear-progress></mdui-linear-progress>` : nothing}
        </div>
        ${entry.state === 'failed'
          ? html`<mdui-button-icon icon="refresh" aria-label=${t('common_clickRetry')} title=${t('common_clickRetry')} @click=${() => this.again(entry)}></mdui-button-icon>`
          : nothing}
      </li>`;
  }
}
customElements.define('reader-sends', ReaderSends);
