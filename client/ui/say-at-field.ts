// Says at a field why what stands in it was refused, or what found no room there, until something else stands there.
import { noted, notes } from './fill.ts';
import { h } from './h.ts';

export type Control = HTMLInputElement | HTMLSelectElement | HTMLTextAreaElement;

const said = new WeakMap<Element, () => void>();
let count = 0;

/** Gives what takes the words back before that, for a form that shows something else. Only whoever waits for them is led there. */
export function sayAtField(control: Control, words: string, isAwaited = true): () => void {
  said.get(control)?.();
  count += 1;
  const note = h('small', { class: 'error', id: `said-at-field-${count}` }, words);
  const { form, value } = control;
  const listening = new AbortController();
  const takeBack = (): void => {
    note.remove();
    noted.delete(control);
    for (const mark of ['aria-invalid', 'aria-describedby']) control.removeAttribute(mark);
    listening.abort();
    said.delete(control);
  };
  notes.add(note);
  noted.add(control);
  said.set(control, takeBack);
  control.setAttribute('aria-invalid', 'true');
  control.setAttribute('aria-describedby', note.id);
  const { signal } = listening;
  control.addEventListener('input', takeBack, { signal });
  // What fills it for somebody tells of a change alone. So does a field that is left as it was.
  control.addEventListener('change', () => control.value !== value && takeBack(), { signal });
  // What was refused for the sake of another field has been taken since.
  form?.addEventListener('reset', takeBack, { signal });
  // An eye stands in the middle of a password's own frame.
  (control.closest('[data-password-eye-field]') ?? control).after(note);
  if (isAwaited) {
    control.focus();
    note.scrollIntoView({ block: 'nearest' });
  }
  return takeBack;
}

/** What a field's `maxlength` takes away of what comes into it at once. */
function sayWhatIsCut({ target, clipboardData, dataTransfer, defaultPrevented }: Event & Partial<ClipboardEvent & DragEvent>): void {
  const field = target as HTMLInputElement | HTMLTextAreaElement;
  const text = (clipboardData ?? dataTransfer)?.getData('text/plain') ?? '';
  if (defaultPrevented || !text || !field.matches?.('input, textarea') || field.maxLength < 0 || field.readOnly) return;
  const words = field instanceof HTMLTextAreaElement ? text.replaceAll('\r\n', '\n') : text.replace(/[\r\n]/g, '');
  // Kinds of fields that don't tell of a selection are filled, not written on.
  const { selectionStart, selectionEnd, value } = field;
  const room = field.maxLength - (selectionStart === null ? 0 : value.length - (selectionEnd! - selectionStart));
  const cut = words.slice(Math.max(0, room)).trimEnd().length;
  const say = (): unknown =>
    sayAtField(field, `${cut.toLocaleString('en')} ${cut === 1 ? 'letter' : 'letters'} found no room here.`, false);
  // The field takes the others first, and whoever listens to it puts them in order.
  if (cut > 0) setTimeout(say);
}

/** Called once in a window. */
export function tellOfCuts(): void {
  for (const way of ['paste', 'drop']) addEventListener(way, sayWhatIsCut);
}
