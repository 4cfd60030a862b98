// Somebody deletes their own account, where the server lets them.
import { ApiError, api } from '#page/asking/api.ts';
import { askServer } from '#page/asking/ask-server.ts';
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
    if (!(failure instanceof ApiError) && (await isGone())) return location.replace('/');
    status.textContent = (failure as Error).message;
    button.disabled = false;
  }
}

/** The answer to the deletion may have been lost on its way. */
const isGone = (): Promise<boolean> =>
  askServer('/api/account/deletion').then(
    () => false,
    (failure: unknown) => failure instanceof ApiError && failure.status === 401,
  );
