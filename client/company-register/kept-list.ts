// A list of a step whose rows come and go is one field of it: the drafts keep what was written there as JSON, and the list is drawn from it.
import { h } from '#ui/h.ts';

export interface KeptList<Written> {
  field: HTMLInputElement;
  /** Somebody has written; nothing when the list is as the register has it. */
  keep(written: Written | undefined): void;
}

/** `take` hears what a draft brings back. */
export function keptList<Written>(name: string, take: (written: Written | undefined) => void): KeptList<Written> {
  let isOwn = false;
  const field = h('input', { type: 'hidden', name });
  field.addEventListener('change', () => {
    if (!isOwn) take(field.value ? (JSON.parse(field.value) as Written) : undefined);
  });
  return {
    field,
    keep(written) {
      const json = written === undefined ? '' : JSON.stringify(written);
      if (json === field.value) return;
      field.value = json;
      isOwn = true;
      field.dispatchEvent(new Event('change', { bubbles: true }));
      isOwn = false;
    },
  };
}
