// The example bank of this tab: whose it is, where it is kept, and what it asks the server.
import { askServer } from '#page/asking/ask-server.ts';
import { recallForTab, rememberForTab } from '#page/device/device-storage.ts';
import { newId } from '#page/rules/new-id.ts';
import { bank } from './page.ts';
import { type DemoBank, type DemoBook, newBook, readBook } from './rules/demo-book.ts';
import { type DemoRequest, demoRequest } from './rules/demo-request.ts';
import type { Rate } from './rules/records.ts';

const TAB_OWNER = 'zunt-bank-demo-tab-owner';
const KEPT = /^zunt-(bank|portfolio)-demo-/;
const OWNER = /^[0-9a-f]{24,40}$/;
const SECURITY_CODE = '000';

function tabOwner(): string {
  const provided = OWNER.test(bank.owner) ? bank.owner : 'visitor';
  if (!bank.isAnonymous) return provided;
  const kept = recallForTab(TAB_OWNER);
  if (kept && OWNER.test(kept)) return kept;
  const owner = newId().replaceAll('-', '');
  rememberForTab(TAB_OWNER, owner);
  return recallForTab(TAB_OWNER) ? owner : provided;
}

/** Nobody finds here what somebody else tried out before them. */
function clearOthers(owner: string): void {
  const visitors = ['bank', 'portfolio'].map((kind) => `zunt-${kind}-demo-${bank.division}-${owner}`);
  const isOthers = (key: string): boolean =>
    key !== TAB_OWNER && KEPT.test(key) && (!key.endsWith(`-${owner}`) || (!bank.isAnonymous && visitors.includes(key)));
  try {
    for (const storage of [sessionStorage, localStorage])
      for (const key of Object.keys(storage)) if (isOthers(key)) storage.removeItem(key);
  } catch {
    // Storage is closed to this page: nothing is kept there.
  }
}

let tab: { example: DemoBank; book: DemoBook };

let owner = '';
/** Under which the tab keeps something of its example bank. */
export const exampleKey = (kind: string): string => `zunt-${kind}-demo-${bank.division}${bank.isAnonymous ? '' : '-own'}-${owner}`;

/** Finds this tab's book, or begins one. */
export function openExample(): void {
  owner = tabOwner();
  const key = exampleKey('bank');
  clearOthers(owner);
  const example: DemoBank = {
    building: bank.building,
    types: bank.types.map(([type]) => type),
    currencies: bank.currencies,
    fees: bank.fees,
    securityCode: SECURITY_CODE,
    now: () => new Date(),
    demoRate: (from, to) =>
      askServer<Rate>(`/marketplace/api/bank/${encodeURIComponent(bank.division)}/rates?${new URLSearchParams({ from, to })}`, {
        cache: 'no-store',
        otherwise: 'No exchange rate just now',
      }),
    keep: (changed) => rememberForTab(key, JSON.stringify(changed)),
  };
  const kept = readBook(recallForTab(key));
  const book = kept ?? newBook(example, bank.isAnonymous);
  if (!kept) example.keep(book);
  tab = { example, book };
}

export const answerInTab = (path: string, asked: DemoRequest): Promise<object> => demoRequest(tab.example, tab.book, path, asked);
