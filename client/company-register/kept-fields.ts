// What belongs to a step beside its fields is one hidden field of it, which the drafts keep with the others.
import { type Made, requestOf } from '#company/rules/new-company.ts';
import { h } from '#ui/h.ts';
import { REQUEST } from './rules/drafts.ts';

interface KeptList<Written> {
  field: HTMLInputElement;
  /** Somebody has written; nothing when the list is as the register has it. */
  keep(written: Written | undefined): void;
}

/** A list whose rows come and go is kept as JSON and drawn from it. `take` hears what a draft brings back. */
export function keptList<Written>(name: string, take: (written: Written | undefined) => void): KeptList<Written> {
  const field = h('input', { type: 'hidden', name });
  field.addEventListener('change', () => take(field.value ? (JSON.parse(field.value) as Written) : undefined));
  return {
    field,
    keep(written) {
      const json = written === undefined ? '' : JSON.stringify(written);
      if (json === field.value) return;
      field.value = json;
      field.dispatchEvent(new Event('input', { bubbles: true }));
    },
  };
}

interface KeptRequest {
  field: HTMLInputElement;
  of(issuer?: string, made?: readonly Made[]): string;
}

/** The request id of a form that makes a record: it is there again after a reload and in other windows, as the form is. */
export function keptRequest(): KeptRequest {
  const field = h('input', { type: 'hidden', name: REQUEST });
  return {
    field,
    of(issuer, made) {
      field.value = requestOf(field.value, issuer, made);
      field.dispatchEvent(new Event('change', { bubbles: true }));
      return field.value;
    },
  };
}
