// What is typed and not sent yet, where no draft on the server keeps it: it lies on the device, under its person, until it was sent.
import { ownerOfPage } from '../asking/page-owner.ts';
import { recall, remember } from '../device/device-storage.ts';

interface TypedWords<Words> {
  get(): Words | undefined;
  /** Nothing once it was sent. */
  keep(words: Words | undefined): void;
}

export function typedWords<Words>(name: string, kind: 'member' | 'admin' = 'member'): TypedWords<Words> {
  const key = (): string => `zunt-typed:${ownerOfPage(kind)}:${name}`;
  return {
    get: () => JSON.parse(recall(key()) ?? 'null') ?? undefined,
    keep: (words) => remember(key(), words === undefined ? undefined : JSON.stringify(words)),
  };
}
