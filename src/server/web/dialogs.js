// Short messages and questions.
import { confirm } from 'mdui/functions/confirm.js';
import { dialog } from 'mdui/functions/dialog.js';
import { prompt } from 'mdui/functions/prompt.js';
import { snackbar } from 'mdui/functions/snackbar.js';
import { t } from './texts.js';

export const tell = message => snackbar({ message, closeOnOutsideClick: true, autoCloseDelay: 4000 });

// True when the user agrees.
export const askDelete = question =>
  confirm({ headline: t('common_confirmDelete'), description: question, confirmText: t('common_delete'), cancelText: t('common_cancel') })
    .then(() => true, () => false);

// What becomes of a form with changes: 'drop', 'save', or nothing when it stays open.
export const askSave = () => new Promise(resolve => {
  const answer = (text, value) => ({ text, onClick: () => resolve(value) });
  dialog({
    headline: t('common_prompt'),
    description: t('form_askSave'),
    actions: [answer(t('form_dropChanges'), 'drop'), answer(t('common_cancel')), answer(t('common_save'), 'save')],
    closeOnEsc: true,
    onClosed: () => resolve(),
  });
});

// Nothing when it was dismissed.
export const askText = (headline, value = '') =>
  prompt({
    headline,
    confirmText: t('common_confirm'),
    cancelText: t('common_cancel'),
    textFieldOptions: { value, required: true },
  }).then(text => text.trim(), () => undefined);

// Runs what the user asked for and says what went wrong.
export async function attempt(action) {
  try {
    await action();
    return true;
  } catch (error) {
    tell(error.message);
    return false;
  }
}
