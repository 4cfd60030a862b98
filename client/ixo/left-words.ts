// What stands in his field when the page goes stands there again on the next one of this tab, for the same person.
import { ownerOfPage } from '#page/asking/page-owner.ts';
import { recallForTab, rememberForTab } from '#page/device/device-storage.ts';

export function goOnTypingIn(field: HTMLInputElement): void {
  const keepUnder = (owner: string): string => `zunt-ixo-words:${owner}`;
  const fill = (): void => {
    const key = keepUnder(ownerOfPage('member'));
    const words = recallForTab(key);
    if (!words || field.value) return;
    rememberForTab(key, undefined);
    field.value = words;
    // Nobody knows any more whether they were.
    field.dispatchEvent(new InputEvent('input', { inputType: 'insertFromPaste' }));
  };
  fill();
  // The main page may hear only now whose it is.
  addEventListener('ixo:signed-in', fill);
  addEventListener('pagehide', () => {
    const owner = ownerOfPage('member');
    // A visitor's words would be there for the next visitor.
    if (!owner || !field.value) return;
    rememberForTab(keepUnder(owner), field.value);
    // A browser may bring this page back as it was, when they have long been sent from the next one.
    field.value = '';
  });
}
