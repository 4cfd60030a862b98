// How a company's fields and shareholders are called where somebody is asked whose change counts.
import type { Conflict } from '#page/rules/record-changes.ts';
import type { CompanyHolder, FormSection } from './records.ts';

const HOLDER_FIELDS: Readonly<Record<string, string>> = { name: 'Name', email: 'Email', address: 'Address', shares: 'Shares' };

interface CompanyWords {
  nameOf(conflict: Conflict): string;
  say(value: unknown, conflict: Conflict): string;
}

/** `known` are the shareholders as this window saw them; `numbers` writes a count as the page does. */
export function companyWords(
  sections: readonly FormSection[],
  known: readonly CompanyHolder[],
  numbers: (count: string) => string,
): CompanyWords {
  const labels = new Map(sections.flatMap(({ fields }) => fields).map(({ key, label }) => [key, label]));
  const holderIn = ({ from, to, theirs, path }: Conflict): string =>
    known.find(({ id }) => id === path[1])?.name ?? ([from, to, theirs] as Partial<CompanyHolder>[]).find((one) => one?.name)?.name ?? '';
  const isCount = ({ path }: Conflict): boolean => path.at(-1) === 'shares';
  return {
    nameOf(conflict) {
      const [part, name = '', field] = conflict.path;
      if (part !== 'holders') return labels.get(name) ?? name;
      return ['Shareholder', holderIn(conflict), field && HOLDER_FIELDS[field]].filter(Boolean).join(' · ');
    },
    say(value, conflict) {
      if (value && typeof value === 'object') {
        const { name, email, shares } = value as CompanyHolder;
        return [name, email, numbers(shares)].filter(Boolean).join(' · ');
      }
      const text = String(value ?? '');
      return text ? (isCount(conflict) ? numbers(text) : text) : 'empty';
    },
  };
}
