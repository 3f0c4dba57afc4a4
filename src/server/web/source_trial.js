// Tries a source out on the computer, with the log running along.
import 'mdui/components/button.js';
import 'mdui/components/dialog.js';
import 'mdui/components/text-field.js';
import { html } from 'lit';
import { ask } from './api.js';
import { attempt } from './dialogs.js';
import { t } from './texts.js';
import { View } from './view.js';

class ReaderSourceTrial extends View {
  static properties = { source: {}, running: { state: true } };

  connectedCallback() {
    super.connectedCallback();
    // The newest connection gets the log, so there is one only while somebody reads it.
    this.log = new WebSocket(`ws://${location.host}/`);
    this.log.onmessage = event => this.write(event.data);
  }

  disconnectedCallback() {
    super.disconnectedCallback();
    this.log.close();
  }

  write(line) {
    if (line.startsWith('[END]'))
      this.running = false;
    const box = this.querySelector('pre');
    const isAtEnd = box.scrollHeight - box.scrollTop - box.clientHeight < 40;
    // In the lines of the program its own name stands in front.
    box.append(line.replace(/^(\w+): com\.mirt\.reader\.server: /, ''), '\n');
    if (isAtEnd)
      box.scrollTop = box.scrollHeight;
  }

  async run(path) {
    this.querySelector('pre').textContent = '';
    this.running = true;
    const keyword = this.querySelector('mdui-text-field').value.trim() || undefined;
    if (!(await attempt(() => ask('POST', `source/${path}`, { source: this.source, keyword }))))
      this.running = false;
  }

  render() {
    return html`
      <mdui-dialog open fullscreen class="trial" headline=${this.source.bookSourceName} close-on-esc
        @closed=${() => this.dispatchEvent(new Event('done'))}>
        <mdui-text-field variant="outlined" label=${t('source_debugging_tint')} value="都市"></mdui-text-field>
        <div class="row">
          <mdui-button ?loading=${this.running} ?disabled=${this.running} @click=${() => this.run('inspect')}>${t('source_debugging_search')}</mdui-button>
          <mdui-button variant="tonal" ?disabled=${this.running} @click=${() => this.run('discovery')}>${t('source_debugging_discovery')}</mdui-button>
        </div>
        <pre></pre>
        <mdui-button slot="action" variant="text" @click=${() => this.dispatchEvent(new Event('done'))}>${t('common_close')}</mdui-button>
      </mdui-dialog>`;
  }
}
customElements.define('reader-source-trial', ReaderSourceTrial);
