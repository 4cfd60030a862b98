// Somebody deletes their own account, where the server lets them.
import { api } from '#page/api.ts';
import { $ } from '../dom.ts';

export async function loadAccountDeletion(): Promise<void> {
  const section = $('#accountDeleteSection');
  try {
    const { selfService, password } = await api<{ selfService?: boolean; password?: boolean }>('/api/account/deletion');
    section.hidden = selfService !== true;
    $('#accountDeletePassword').closest('label')!.hidden = password !== true;
  } catch (failure) {
    section.hidden = true;
    throw failure;
  }
}

export async function deleteOwnAccount(): Promise<void> {
  if (!confirm('Delete your account and everything in it for good?')) return;
  const button = $('#accountDeleteButton');
  const status = $('#accountDeleteStatus');
  button.disabled = true;
  status.textContent = 'Deleting…';
  try {
    const { value } = $('#accountDeletePassword');
    await api('/api/account/delete', { method: 'POST', body: JSON.stringify({ password: value }) });
    location.replace('/');
  } catch (failure) {
    status.textContent = (failure as Error).message;
    button.disabled = false;
  }
}
