// Short messages and questions.
import { confirm } from 'mdui/functions/confirm.js';
import { prompt } from 'mdui/functions/prompt.js';
import { snackbar } from 'mdui/functions/snackbar.js';
import { t } from './texts.js';

export const tell = message => snackbar({ message, closeOnOutsideClick: true, autoCloseDelay: 4000 });

// True when the user agrees.
export const askDelete = question =>
  confirm({ headline: t('common_confirmDelete'), description: question, confirmText: t('common_delete'), cancelText: t('common_cancel') })
    .then(() => true, () => false);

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
