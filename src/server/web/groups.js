// The groups of the shelf in a dialog: to edit them, or to choose one for the picked books.
import 'mdui/components/button.js';
import 'mdui/components/button-icon.js';
import 'mdui/components/dialog.js';
import 'mdui/components/list.js';
import 'mdui/components/list-item.js';
import { html, nothing } from 'lit';
import { ask } from './api.js';
import { askDelete, askText, attempt } from './dialogs.js';
import { t } from './texts.js';
import { View } from './view.js';

class ReaderGroups extends View {
  static properties = { groups: {}, choosing: { state: true }, isOpen: { state: true } };

  open() {
    this.choosing = undefined;
    this.isOpen = true;
  }

  // The id of the chosen group; nothing when the dialog was closed.
  choose() {
    this.isOpen = true;
    return new Promise(resolve => (this.choosing = resolve));
  }

  end(group) {
    this.isOpen = false;
    this.choosing?.(group);
  }

  async change(action) {
    await attempt(action);
    dispatchEvent(new Event('library-changed'));
  }

  async add() {
    const name = await askText(t('group_add'));
    if (name)
      await this.change(() => ask('POST', 'group', { name }));
  }

  async rename(group) {
    const name = await askText(t('group_menu_rename'), group.groupName);
    if (name && name !== group.groupName)
      await this.change(() => ask('PUT', `group/${group.groupId}`, { name }));
  }

  async deleteGroup(group) {
    if (await askDelete(t('group_menu_removeTips').trim()))
      await this.change(() => ask('POST', 'group/delete', { ids: [group.groupId] }));
  }

  render() {
    return html`
      <mdui-dialog ?open=${this.isOpen} headline=${t(this.choosing ? 'group_move' : 'group_manage')} close-on-esc close-on-overlay-click
        @close=${event => event.target.localName === 'mdui-dialog' && this.end()}>
        <mdui-list>
          ${this.choosing ? html`<mdui-list-item @click=${() => this.end(0)}>${t('group_ungrouped')}</mdui-list-item>` : nothing}
          ${this.groups.map(group => this.choosing
            ? html`<mdui-list-item @click=${() => this.end(group.groupId)}>${group.groupName}</mdui-list-item>`
            : html`
              <li class="entry">
                <span class="grow">${group.groupName}</span>
                <mdui-button-icon icon="edit" aria-label=${t('group_menu_rename')} title=${t('group_menu_rename')} @click=${() => this.rename(group)}></mdui-button-icon>
                <mdui-button-icon icon="delete" aria-label=${t('common_delete')} title=${t('common_delete')} @click=${() => this.deleteGroup(group)}></mdui-button-icon>
              </li>`)}
        </mdui-list>
        <mdui-button slot="action" variant="text" icon="add" @click=${this.add}>${t('group_add')}</mdui-button>
        <mdui-button slot="action" variant="text" @click=${() => this.end()}>${t('common_close')}</mdui-button>
      </mdui-dialog>`;
  }
}
customElements.define('reader-groups', ReaderGroups);
