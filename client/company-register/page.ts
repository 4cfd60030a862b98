// The one register page of a window: what the server said at its start, and what its person has opened.
import type { CorporateState } from '#company/rules/records.ts';
import { letBackUndo } from '#windows/back/back-steps.ts';
import type { RegisterDrafts } from './drafts/store.ts';
import { isNew } from './rules/drafts.ts';
import type { RegisterPageConfig } from './rules/page-config.ts';

/** What a read of the server gave, or why it failed. */
export type Read<Answer> = Answer | { error: string };

interface RegisterPageState {
  tab: string;
  /** The record open on each tab; empty or another that `isNew` for a new one, absent while nothing was chosen. */
  open: Record<string, string | undefined>;
  /** The record that a first save has just made of the open step. */
  named?: string;
  /** Somebody has just pressed for the open record, which may have been open already, and out of sight. */
  isAsked?: boolean;
  /** Reads under way. */
  loading: Record<string, boolean>;
  /** The person is signed in and no registered user: they only read. */
  unregistered: boolean;
  corporate?: Read<CorporateState>;
  /** Applications whose card payment this page has asked about. */
  payChecked: Record<string, boolean>;
}

interface RegisterPage {
  config: RegisterPageConfig;
  state: RegisterPageState;
  /** Absent for a visitor. */
  drafts?: RegisterDrafts;
}

/** Filled before anything is drawn. */
export const page = {} as RegisterPage;

export const newState = (tab: string): RegisterPageState => ({ tab, open: {}, loading: {}, unregistered: false, payChecked: {} });

/** Readers see every sheet filled with an example, and send nothing. */
export const reading = (): boolean => !page.config.signedIn || page.state.unregistered;

let draw = (): void => {};
/** Says how the page is drawn; its parts only ask for it. */
export const drawWith = (drawing: () => void): void => {
  draw = drawing;
};
/** Draws the open tab anew from what is known now. What was typed stays. */
export const render = (): void => draw();

export const COMPANY = '/marketplace/api/corporate';
export const APPLY = `${COMPANY}/applications`;
export const LISTINGS = '/marketplace/api/xchg/listings';
export const GREEN = '/marketplace/api/xchg/green';

/** The register's answer, once there is one. */
export const corporate = (): CorporateState | undefined => {
  const read = page.state.corporate;
  return read && !('error' in read) ? read : undefined;
};

export function signIn(mode: 'login' | 'register' = 'login'): void {
  if (page.config.signedIn) return;
  const here = encodeURIComponent(location.pathname + location.search);
  location.assign(mode === 'register' ? '/register#register' : `/register?next=${here}#login`);
}

/** Shows another record of a tab, and lets a phone's Back return to the one before. `leave` ends what belongs to the one that is left. */
export function showRecord(tab: string, record: string | undefined, leave = (): void => {}): void {
  const before = page.state.open[tab];
  const show = (one: string | undefined): void => {
    if (one !== page.state.open[tab]) leave();
    page.state.open[tab] = one;
    page.state.isAsked = true;
    render();
  };
  if (record !== before) letBackUndo(() => show(before));
  show(record);
}

/** Opens the record that an answer tells of, unless somebody has gone on to another one since `before` was open. */
export function openNext(tab: string, before: string | undefined, record: string | undefined): void {
  if ((page.state.open[tab] ?? '') === (before ?? '')) page.state.open[tab] = record;
}

/** The same after a save: a new record has got its id, and the step goes on being the same. */
export function goOnWith(tab: string, before: string | undefined, record: string | undefined): void {
  openNext(tab, before, record);
  if (isNew(before)) page.state.named = record;
}
