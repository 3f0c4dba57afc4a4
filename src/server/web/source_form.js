// A book source with its rules, to change or to make.
import 'mdui/components/button.js';
import 'mdui/components/dialog.js';
import 'mdui/components/tab.js';
import 'mdui/components/tabs.js';
import 'mdui/components/text-field.js';
import { html } from 'lit';
import { live } from 'lit/directives/live.js';
import { ask, idOf } from './api.js';
import { askSave, attempt, tell } from './dialogs.js';
import { t } from './texts.js';
import { View } from './view.js';

const listFields = {
  bookList: 'source_editor_search_list',
  name: 'source_editor_search_name',
  bookUrl: 'source_editor_search_url',
  coverUrl: 'source_editor_search_cover',
  intro: 'source_editor_search_intro',
  author: 'source_editor_search_author',
  lastChapter: 'source_editor_search_last',
  wordCount: 'source_editor_search_word',
};

// The key of the group of rules; none for the source itself. Then its title and fields.
const parts = [
  [undefined, 'source_editor_base_title', {
    bookSourceName: 'source_editor_base_name',
    bookSourceUrl: 'source_editor_base_url',
    bookSourceGroup: 'source_editor_base_group',
    loginUrl: 'source_editor_base_loginUrl',
    bookSourceComment: 'source_editor_base_description',
    searchUrl: 'source_editor_base_search',
    exploreUrl: 'source_editor_base_explore',
    header: 'source_editor_base_header',
    variableComment: 'source_editor_base_variable',
  }],
  ['ruleSearch', 'source_editor_search_title', listFields],
  ['ruleBookInfo', 'source_editor_info_title', {
    init: 'source_editor_info_init',
    name: 'source_editor_search_name',
    tocUrl: 'source_editor_info_tocUrl',
    coverUrl: 'source_editor_search_cover',
    intro: 'source_editor_search_intro',
    author: 'source_editor_search_author',
    lastChapter: 'source_editor_search_last',
    wordCount: 'source_editor_search_word',
  }],
  ['ruleToc', 'source_editor_toc_title', {
    chapterList: 'source_editor_toc_list',
    chapterName: 'source_editor_toc_name',
    chapterUrl: 'source_editor_toc_url',
    nextTocUrl: 'source_editor_toc_nextUrl',
    updateTime: 'source_editor_toc_updateTime',
  }],
  ['ruleContent', 'source_editor_content_title', {
    content: 'source_editor_content_content',
    nextContentUrl: 'source_editor_content_nextUrl',
    sourceRegex: 'source_editor_content_sourceRegex',
    replaceRegex: 'source_editor_content_replaceRegex',
  }],
  ['ruleExplore', 'source_editor_discovery_title', listFields],
];

class ReaderSourceForm extends View {
  static properties = { source: {}, part: { state: true } };

  constructor() {
    super();
    this.part = '0';
    // Who reloads or closes the page is asked about his changes, too.
    this.hold = event => this.isChanged && event.preventDefault();
  }

  connectedCallback() {
    super.connectedCallback();
    this.changed = structuredClone(this.source);
    addEventListener('beforeunload', this.hold);
  }

  disconnectedCallback() {
    super.disconnectedCallback();
    removeEventListener('beforeunload', this.hold);
  }

  end(isSaved) {
    this.dispatchEvent(new CustomEvent('done', { detail: isSaved }));
  }

  async leave() {
    const answer = this.isChanged ? await askSave() : 'drop';
    if (answer === 'drop')
      this.end(false);
    else if (answer === 'save')
      await this.save();
  }

  async save() {
    const source = this.changed;
    for (const key of ['bookSourceName', 'bookSourceUrl']) {
      if (!source[key]?.trim())
        return tell(t('source_editor_other_fill') + t(parts[0][2][key]));
    }
    // The form has no switch for it.
    if (source.exploreUrl && !this.source.exploreUrl)
      source.enabledExplore = true;
    // The rest may have changed on the computer meanwhile.
    const changes = Object.fromEntries(
      Object.entries(source).filter(([key, value]) => JSON.stringify(value) !== JSON.stringify(this.source[key])));
    const url = this.source.bookSourceUrl;
    const saved = await attempt(async () => {
      const { count } = await (url ? ask('PUT', `source/${idOf(url)}`, changes) : ask('POST', 'source', source));
      if (!count)
        throw new Error(t('common_saveFailure'));
    });
    if (saved)
      this.end(true);
  }

  render() {
    const [group, , fields] = parts[this.part];
    // The parts share their fields, which may still hold what was typed into another one.
    const rules = group ? (this.changed[group] ??= {}) : this.changed;
    return html`
      <mdui-dialog open fullscreen class="form" headline=${this.source.bookSourceName ?? t('shelf_addSource')}
        @keydown=${event => event.key === 'Escape' && this.leave()}>
        <mdui-tabs .value=${this.part} @change=${event => (this.part = event.target.value)}>
          ${parts.map(([, title], index) => html`<mdui-tab value=${index}>${t(title)}</mdui-tab>`)}
        </mdui-tabs>
        <div class="fields">
          ${Object.entries(fields).map(([key, label]) => html`
            <mdui-text-field variant="outlined" autosize min-rows="1" max-rows="8" spellcheck="false" label=${t(label)} .value=${live(rules[key] ?? '')}
              @input=${event => {
                rules[key] = event.target.value;
                this.isChanged = true;
              }}></mdui-text-field>`)}
        </div>
        <mdui-button slot="action" variant="text" @click=${this.leave}>${t('common_cancel')}</mdui-button>
        <mdui-button slot="action" @click=${this.save}>${t('common_save')}</mdui-button>
      </mdui-dialog>`;
  }
}
customElements.define('reader-source-form', ReaderSourceForm);
