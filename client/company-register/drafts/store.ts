// Keeps every step of the register while it is typed: on the device with each letter, on the server a moment later. The page hands over
// each step that it draws, and gets back in it what was typed there before.
import {
  type DraftToken,
  draftKey,
  latestRecords,
  type RegisterDraftEntry,
  reconciled,
  signatureOf,
  stamps,
  submitted,
  tabOf,
  takenFields,
  typed,
  unsavedNew,
  withOthers,
} from '../rules/drafts.ts';
import { fieldsOf, goOnFrom, putBack } from './fields.ts';
import { keptSteps } from './kept-steps.ts';
import { followOthers } from './other-windows.ts';
import { saveBar } from './save-bar.ts';
import { sendSteps } from './sending.ts';
import { readDrafts } from './server-drafts.ts';

/** Nobody waits longer for the page, whatever the line does with its drafts. By then they were asked for twice. */
const SHOWN_WITHIN = 12_000;
/** Stands in a step whose fields are still to come: what was typed in those before stays kept. */
const UNFINISHED = '[data-unfinished]';

export interface RegisterDrafts {
  /** Reads what the server has and opens, on each tab, what was worked on last. Never fails. */
  init(): Promise<void>;
  /** Takes what the step holds now. */
  capture(): void;
  /** The same before the step is drawn again: what the drawing writes in it is nobody's words. */
  leave(): void;
  /** Puts what was typed into a step that was just drawn, and watches it. */
  attach(pane: HTMLElement, tab: string, record: string | undefined): void;
  /** A step as it is now, the open one unless another is asked for; taken before it is sent to the register. */
  token(isAsked?: (key: string) => boolean): DraftToken | undefined;
  /** The register has the step of this token, under this record. */
  submitted(record: string, token: DraftToken | undefined): void;
  /** New records with words that the register lacks, the latest first. */
  unsaved(): RegisterDraftEntry[];
  flush(): Promise<void>;
  /** Another "Save step" with its status. */
  control(): HTMLElement;
}

interface Step {
  pane: HTMLElement;
  key: string;
  record: string;
  signature: string;
}

interface Page {
  /** On whose behalf steps are kept; without anybody there is no store. */
  owner: string | undefined;
  state: { open: Record<string, string | undefined> };
  /** Draws the open step from the beginning, after another window has changed it. */
  beginAnew(): void;
}

export function createRegisterDrafts({ owner, state, beginAnew }: Page): RegisterDrafts | undefined {
  if (!owner) return undefined;
  const steps = keptSteps(owner);
  const stamp = stamps(Date.now);
  let isServerLost = false;
  let current: Step | undefined;
  const watched = new WeakSet<HTMLElement>();

  const bar = saveBar({
    save() {
      saveNow();
      return steps.busy.size > 0;
    },
    recover() {
      capture();
      if (!current || !isInConflict()) return false;
      void sendRecovered(current);
      return true;
    },
  });
  const isInConflict = (): boolean => !!current && !!steps.entries[current.key]?.conflict;
  const say = (text: string, isTrouble = steps.isStorageLost): void => bar.say(text, { isTrouble, mayRecover: isInConflict() });
  function sayReady(): void {
    if (isServerLost) say('Server unavailable · local recovery is active. Sign in again if your session expired.', true);
    else say('Automatic step saving is ready.');
  }
  const timeOf = (time: string | undefined): string =>
    new Date(time ?? '').toLocaleTimeString(undefined, { hour: '2-digit', minute: '2-digit' });

  const { flush, flushSoon } = sendSteps(steps, {
    saved(key, { dirty, updatedAt }) {
      isServerLost = false;
      if (key === current?.key) say(dirty ? 'Securing newer changes…' : `Secured on server · ${timeOf(updatedAt)}`);
    },
    failed(key, why) {
      if (key === current?.key)
        say(`${why} ${steps.isStorageLost ? 'Keep this window open.' : 'Recovery copy kept on this device.'}`, true);
    },
  });

  const hearOthers = followOthers(steps, (keys) => {
    if (!current || !keys.includes(current.key)) return;
    current = undefined;
    beginAnew();
  });

  function capture(): void {
    if (!current?.pane.isConnected) return;
    const { pane, key, record, signature } = current;
    const fields = fieldsOf(pane);
    const now = signatureOf(fields);
    if (fields.length === 0 || now === signature) return;
    current.signature = now;
    steps.imported.delete(key);
    const before = steps.entries[key];
    const isWhole = !pane.querySelector(UNFINISHED) || !before || before.committed;
    steps.change(key, typed(before, { key, record, fields: isWhole ? fields : withOthers(fields, before.fields) }, stamp()));
    bar.typedOn();
    // Nothing of it goes to the server until its person chooses this version, and that has been said.
    if (isInConflict() && !steps.isStorageLost) return;
    say(
      steps.isStorageLost
        ? 'Saving… Local recovery storage is unavailable; keep this window open.'
        : 'Saved on this device · securing on server…',
    );
    flushSoon();
  }

  function saveNow(): void {
    capture();
    void flush();
  }

  function attach(pane: HTMLElement, tab: string, record: string | undefined): void {
    current = undefined;
    if (tab === 'portfolio') return;
    const key = draftKey(tab, record);
    const entry = steps.entries[key];
    const fields = entry && !entry.committed ? entry.fields : [];
    const restored = putBack(pane, fields);
    current = { pane, key, record: record || '', signature: signatureOf(fieldsOf(pane)) };
    if (entry && fields.length > 0) {
      if (entry.conflict) say('Recovered local draft · another window has a different version. Nothing has been overwritten.', true);
      else if (entry.dirty) say('Recovered on this device · securing on server…');
      else say(`Recovered saved registration · ${timeOf(entry.updatedAt)}`);
    } else sayReady();
    for (const control of restored) {
      for (const type of ['input', 'change']) control.dispatchEvent(new Event(type, { bubbles: true }));
    }
    if (watched.has(pane)) return;
    watched.add(pane);
    pane.addEventListener('input', capture);
    pane.addEventListener('change', capture);
    // A sheet or window inside that closes tells nobody above it.
    pane.addEventListener('closed', saveNow, { capture: true });
  }

  async function init(): Promise<void> {
    say('Restoring saved registration…');
    const reading = readDrafts(steps.owner, 'Sign in to secure drafts');
    try {
      const late = new Promise<never>((_, reject) => setTimeout(reject, SHOWN_WITHIN));
      steps.changeAll(reconciled(steps.entries, await Promise.race([reading, late])));
    } catch {
      isServerLost = true;
      // The page is there without them, and takes them when they come.
      void reading.then(
        (drafts) => {
          isServerLost = false;
          // Somebody may have written here since, and been told of another version.
          if (!isInConflict()) sayReady();
          hearOthers(reconciled({}, drafts));
        },
        () => {},
      );
    }
    sayReady();
    for (const [tab, record] of Object.entries(latestRecords(steps.entries, state.open))) state.open[tab] = record;
    // What an earlier page left unsent.
    void flush();
  }

  async function sendRecovered(step: Step): Promise<void> {
    try {
      steps.imported.delete(step.key);
      const drafts = await readDrafts(steps.owner, 'Sign in again to save the recovered version.');
      // A new record may have got its id meanwhile, and with it another key.
      const { key } = step;
      const { pending, conflict, ...entry } = steps.entries[key]!;
      steps.change(key, { ...entry, revision: drafts[key]?.revision ?? 0, dirty: true, localAt: stamp() });
      say('Saved on this device · securing on server…');
      await flush();
    } catch (failure) {
      say((failure as Error).message);
    }
  }

  document.addEventListener('visibilitychange', () => document.hidden && saveNow());
  addEventListener('pagehide', saveNow);
  addEventListener('beforeunload', capture);

  return {
    init,
    capture,
    leave() {
      capture();
      current = undefined;
    },
    attach,
    token(isAsked) {
      capture();
      if (current && (!isAsked || isAsked(current.key))) return { key: current.key, signature: current.signature, record: current.record };
      const left = isAsked && Object.values(steps.entries).find(({ key }) => isAsked(key));
      return left && { key: left.key, signature: signatureOf(left.fields), record: left.record };
    },
    submitted(record, token) {
      if (!token) return;
      capture();
      const before = steps.entries;
      if (!before[token.key]) return;
      const after = submitted(before, token, record, stamp);
      for (const key of Object.keys(after)) if (after[key] !== before[key]) steps.imported.delete(key);
      steps.changeAll(after);
      if (current?.key === token.key) {
        // What is typed before the page is drawn anew belongs to the record that was just made.
        if (record) Object.assign(current, { key: draftKey(tabOf(token.key), record), record });
        goOnFrom(current.pane, takenFields(token));
        current.signature = signatureOf(fieldsOf(current.pane));
      }
      void flush();
    },
    unsaved: () => unsavedNew(steps.entries),
    flush,
    control: bar.control,
  };
}
