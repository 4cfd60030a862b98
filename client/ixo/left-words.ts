// What stands in his field when the page goes stands there again on the next one of this tab, for the same person.
import { recallForTab, rememberForTab } from '#page/device-storage.ts';
import { ownerOfPage } from '#page/page-owner.ts';

export function goOnTypingIn(field: HTMLInputElement): void {
  const owner = ownerOfPage('member');
  // A visitor's words would be there for the next visitor.
  if (!owner) return;
  const key = `zunt-ixo-words:${owner}`;
  field.value = recallForTab(key) ?? '';
  rememberForTab(key, undefined);
  addEventListener('pagehide', () => field.value && rememberForTab(key, field.value));
}
