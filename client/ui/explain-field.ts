import { h } from './h.ts';

let count = 0;

/** Says at a field why what stands in it can't be taken, and leads there. The words go with the next key, or by the answer of this. */
export function explainField(field: HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement, reason: string): () => void {
  count += 1;
  const words = h('small', { class: 'error', id: `field-problem-${count}`, role: 'alert' }, reason);
  const clear = (): void => {
    words.remove();
    field.removeAttribute('aria-invalid');
    field.removeAttribute('aria-describedby');
    for (const type of ['input', 'change']) field.removeEventListener(type, clear);
  };
  const around = field.closest('.field');
  if (around) around.append(words);
  else field.parentElement!.after(words);
  field.setAttribute('aria-invalid', 'true');
  field.setAttribute('aria-describedby', words.id);
  for (const type of ['input', 'change']) field.addEventListener(type, clear);
  field.focus();
  words.scrollIntoView({ block: 'nearest' });
  return clear;
}
