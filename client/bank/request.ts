// How every screen talks to the bank. An example bank answers the same requests within the tab.
import { ApiError } from '#page/asking/ask-server.ts';
import { isUnsure, mayRetry, retry, waitsWithoutEnd } from '#page/waiting/retry.ts';
import { tellOtherWindows } from '#page/window-channel.ts';
import { fill } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { newest } from '#ui/newest.ts';
import { ask } from './ask.ts';
import { answerInTab } from './demo.ts';
import { newsOf, unansweredQuery } from './lost-answers.ts';
import { bank, render } from './page.ts';
import type { BankAnswer, BankView } from './rules/records.ts';
import { wholeView } from './rules/whole-view.ts';
import { say, sayBeside, sayUnread, unsayUnread } from './status-line.ts';
import { isAtPress, isWriting } from './writing.ts';

interface BankRequest {
  method?: string;
  body?: unknown;
  /** Whoever asks for it waits with a press. */
  goesAgain?: boolean;
}

/** What was said of an ended session. After the next sign-in it is no longer true. */
let signedOutWords = '';

export async function request<Answer>(path: string, { method = 'GET', body, goesAgain }: BankRequest = {}): Promise<Answer> {
  if (bank.demo) return (await answerInTab(path, { method, body })) as Answer;
  const signInAgain = bank.root.querySelector<HTMLElement>('[data-sign-in-again]')!;
  try {
    const answer = await ask<Answer>(bank.api + path, { method, body, goesAgain, otherwise: 'The bank is not available' });
    signInAgain.hidden = true;
    if (signedOutWords && bank.status.textContent === signedOutWords) say();
    signedOutWords = '';
    return answer;
  } catch (failure) {
    const isSignedOut = failure instanceof ApiError && failure.status === 401;
    signInAgain.hidden = !isSignedOut;
    if (isSignedOut) signedOutWords = failure.message;
    throw failure;
  }
}

/** What staff have open, so that the answer brings it along. */
function openThere(): string {
  const { back, tile, holding, selected, customer } = bank;
  if (!back) return '';
  if (tile === 'holdings' && holding) return String(new URLSearchParams({ holding }));
  return String(new URLSearchParams({ ...(selected && { account: selected }), ...(customer && { customer }) }));
}

/** Asks for the whole bank as it is then. */
export async function askWhole<Answer extends BankView>(path: string, asked?: BankRequest): Promise<Answer> {
  const before = bank.data;
  const known = bank.back && before?.state && `known=${before.state}`;
  const query = [openThere(), known, unansweredQuery(bank.api)].filter(Boolean).join('&');
  return wholeView(await request<Answer>(path + (query && `?${query}`), asked), before);
}

/** Writes something; the answer is the whole bank as it is then. */
export const send = (path: string, body: unknown, method = 'POST'): Promise<BankAnswer> => askWhole<BankAnswer>(path, { method, body });

/** What the screens show from their next drawing on. */
export function show(data: BankView): void {
  bank.data = data;
  bank.dataAt = Date.now();
}

export const reads = newest();

/** Before anything could be read there is nothing else to press. */
function offerAgain(): void {
  if (bank.view.querySelector('button')) return;
  const again = async (): Promise<void> => {
    say('Loading…');
    await load();
    if (bank.data) say();
  };
  fill(bank.view, h('div', { class: 'state' }, h('button', { class: 'button', type: 'button', onclick: again }, 'Try again')));
}

/** Reads the bank anew, patiently where nobody hears of a failure. What was written meanwhile is newer than this answer. */
export async function load(tellsFailure = true): Promise<void> {
  const wanted = reads();
  const read = (): Promise<BankView> => (wanted() ? askWhole('') : Promise.reject(new Error('A later read asks instead')));
  try {
    const data = await (tellsFailure ? read() : retry(read, { waits: waitsWithoutEnd() }));
    if (!wanted()) return;
    unsayUnread();
    show(data);
    if (!bank.back) bank.selected ||= data.accounts[0]?.id ?? '';
    render();
    // While something else is sent, its answer tells.
    const news = isWriting ? undefined : newsOf(data);
    if (!news) return;
    sayBeside(news.form, 'done', news.words, isAtPress());
    tellOtherWindows('bank-changed');
  } catch (failure) {
    if (!wanted() || !tellsFailure) return;
    sayUnread(failure as Error);
    if (!bank.data) offerAgain();
    // Once the line is back, the page knows how it stands without being asked.
    if (mayRetry(failure)) void load(false);
  }
}

/**
 * Whether the page may show too little now: without an answer nobody knows whether it was booked until the statement tells, and where
 * something no longer fits, somebody else was quicker.
 */
export const isBehind = (failure: unknown): boolean => isUnsure(failure) || (failure instanceof ApiError && failure.status === 409);
