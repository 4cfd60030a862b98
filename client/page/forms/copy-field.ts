import { h } from '#ui/h.ts';

/** Selects all that a field holds and copies it, by whichever way the browser allows. Answers whether it did. */
export async function copyField(field: HTMLInputElement | HTMLTextAreaElement): Promise<boolean> {
  field.focus();
  field.select();
  try {
    await navigator.clipboard.writeText(field.value);
    return true;
  } catch {
    return document.execCommand('copy');
  }
}

/** Copies words that stand in no field. Answers whether it did. */
export async function copyText(text: string): Promise<boolean> {
  // A phone's keyboard stays where it is.
  const isDone = await navigator.clipboard?.writeText(text).then(
    () => true,
    () => false,
  );
  if (isDone) return true;
  const { activeElement } = document;
  const field = h('textarea', { class: 'visually-hidden', readonly: true, 'aria-hidden': 'true' });
  field.value = text;
  // Beside a dialog that holds the page nothing can be selected.
  (activeElement?.closest('dialog') ?? document.body).append(field);
  const isCopied = await copyField(field);
  field.remove();
  (activeElement as HTMLElement | null)?.focus({ preventScroll: true });
  return isCopied;
}
