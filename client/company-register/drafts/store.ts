// Keeps every step of the register while it is typed: on the device with each letter, on the server a moment later. The page hands over
// each step that it draws, and gets back in it what was typed there before.
import { askServer } from '#page/ask-server.ts';
import { newId } from '#page/rules/new-id.ts';
import { whenBack } from '../coming-back.ts';
import { whenHandsAreFree } from '../free-hands.ts';
import {
  confirmed,
  type DraftAnswer,
  type DraftsAnswer,
  type DraftToken,
  draftKey,
  type Entries,
  latestRecords,
  type RegisterDraftEntry,
  reconciled,
  signatureOf,
  stamps,
  submitted,
  tabOf,
  takenFields,
  takenOver,
  typed,
  unsavedNew,
  withOthers,
  withSave,
} from '../rules/drafts.ts';
import { withSession } from '../session.ts';
import { fieldsOf, goOnFrom, putBack } from './fields.ts';
import { saveBar } from './save-bar.ts';

const DRAFTS = '/exchange/register/drafts';
const PAUSE = 600;
const AGAIN = 15_000;
const SAVE_WITHIN = 12_000;
/** Nobody waits longer for the page, whatever the line does with its drafts. By then they were asked for twice. */
const SHOWN_WITHIN = 12_000;
/** Browsers send no more than this after their page has gone. */
const MOST_AFTER_PAGE = 60_000;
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
  const deviceKey = `zunt-register-recovery:${owner}`;
  const stamp = stamps(Date.now);
  let isStorageLost = false;
  let isServerLost = false;
  let entries: Entries = readDevice() ?? {};
  let current: Step | undefined;
  let waiting: ReturnType<typeof setTimeout> | undefined;
  const busy = new Set<string>();
  /** Changed in another window, which sends them itself. */
  const imported = new Set<string>();
  const watched = new WeakSet<HTMLElement>();

  const bar = saveBar({
    save() {
      saveNow();
      return busy.size > 0;
    },
    recover: () => void sendRecovered(),
  });
  const say = (text: string, isTrouble = isStorageLost): void =>
    bar.say(text, { isTrouble, mayRecover: !!current && !!entries[current.key]?.conflict });
  function sayReady(): void {
    if (isServerLost) say('Server unavailable · local recovery is active. Sign in again if your session expired.', true);
    else say('Automatic step saving is ready.');
  }
  const timeOf = (time: string | undefined): string =>
    new Date(time ?? '').toLocaleTimeString(undefined, { hour: '2-digit', minute: '2-digit' });

  function readDevice(text?: string | null): Entries | undefined {
    let kept = text;
    try {
      kept ??= localStorage.getItem(deviceKey);
    } catch {
      isStorageLost = true;
    }
    try {
      const read: unknown = JSON.parse(kept || '{}');
      return read && typeof read === 'object' ? (read as Entries) : undefined;
    } catch {
      return undefined;
    }
  }

  const better = (theirs: Entries): Entries =>
    takenOver(entries, theirs, { isMine: (key) => !imported.has(key), isSending: (key) => busy.has(key) });

  function writeDevice(): void {
    try {
      // What another window has written since this one looked stays there.
      localStorage.setItem(deviceKey, JSON.stringify({ ...entries, ...better(readDevice() ?? {}) }));
      isStorageLost = false;
    } catch {
      isStorageLost = true;
    }
  }

  function change(key: string, entry: RegisterDraftEntry): void {
    entries = { ...entries, [key]: entry };
    writeDevice();
  }

  function capture(): void {
    if (!current?.pane.isConnected) return;
    const { pane, key, record, signature } = current;
    const fields = fieldsOf(pane);
    const now = signatureOf(fields);
    if (fields.length === 0 || now === signature) return;
    current.signature = now;
    imported.delete(key);
    const before = entries[key];
    const isWhole = !pane.querySelector(UNFINISHED) || !before || before.committed;
    change(key, typed(before, { key, record, fields: isWhole ? fields : withOthers(fields, before.fields) }, stamp()));
    bar.typedOn();
    // Nothing of it goes to the server until its person chooses this version, and that has been said.
    if (entries[key]!.conflict && !isStorageLost) return;
    say(
      isStorageLost
        ? 'Saving… Local recovery storage is unavailable; keep this window open.'
        : 'Saved on this device · securing on server…',
    );
    clearTimeout(waiting);
    waiting = setTimeout(() => void flush(), PAUSE);
  }

  async function flush(): Promise<void> {
    for (const key of Object.keys(entries)) {
      const entry = entries[key]!;
      // What another window typed is sent from here only as the very save that it made.
      const isTheirs = imported.has(key) && !entry.pending;
      if (entry.dirty && !entry.conflict && !busy.has(key) && !isTheirs) await send(key);
    }
  }

  async function send(key: string): Promise<void> {
    busy.add(key);
    const { pending, ...entry } = withSave(entries[key]!, newId());
    change(key, { ...entry, pending });
    const body = JSON.stringify(pending.body);
    /** Typed while it was on its way. */
    let isNewer = false;
    try {
      // Somebody else may have signed in meanwhile, in another window.
      const saving = askServer<DraftAnswer>(`${DRAFTS}?${new URLSearchParams({ owner: owner! })}`, {
        method: 'PUT',
        body,
        headers: { 'Content-Type': 'application/json' },
        signal: AbortSignal.timeout(SAVE_WITHIN),
        keepalive: new TextEncoder().encode(body).length < MOST_AFTER_PAGE,
        otherwise: 'Save is unavailable',
      });
      const { draft } = await withSession(saving);
      const saved = confirmed(entries[key]!, pending.version, draft);
      change(key, saved);
      isServerLost = false;
      if (key === current?.key) say(saved.dirty ? 'Securing newer changes…' : `Secured on server · ${timeOf(saved.updatedAt)}`);
      isNewer = !!saved.dirty;
    } catch (failure) {
      const { message, status } = failure as Error & { status?: number };
      if (status === 409) change(key, { ...entries[key]!, conflict: true });
      if (key === current?.key) say(`${message} ${isStorageLost ? 'Keep this window open.' : 'Recovery copy kept on this device.'}`, true);
    } finally {
      busy.delete(key);
    }
    if (isNewer) await flush();
  }

  function saveNow(): void {
    capture();
    void flush();
  }

  function attach(pane: HTMLElement, tab: string, record: string | undefined): void {
    current = undefined;
    if (tab === 'portfolio') return;
    const key = draftKey(tab, record);
    const entry = entries[key];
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

  const readServer = async (refused: string): Promise<DraftsAnswer['drafts']> => {
    const answer = await askServer<DraftsAnswer>(DRAFTS, { cache: 'no-store' }).catch((failure: Error & { status?: number }) => {
      throw failure.status ? new Error(refused) : failure;
    });
    if (answer.owner !== owner) throw new Error('Registration identity changed');
    return answer.drafts;
  };

  async function init(): Promise<void> {
    say('Restoring saved registration…');
    const reading = readServer('Sign in to secure drafts');
    try {
      const late = new Promise<never>((_, reject) => setTimeout(reject, SHOWN_WITHIN));
      entries = reconciled(entries, await Promise.race([reading, late]));
      writeDevice();
    } catch {
      isServerLost = true;
      // The page is there without them, and takes them when they come.
      void reading.then(
        (drafts) => {
          isServerLost = false;
          // Somebody may have written here since, and been told of another version.
          if (!(current && entries[current.key]?.conflict)) sayReady();
          hear(reconciled({}, drafts));
        },
        () => {},
      );
    }
    sayReady();
    for (const [tab, record] of Object.entries(latestRecords(entries, state.open))) state.open[tab] = record;
    // What an earlier page left unsent.
    void flush();
  }

  async function sendRecovered(): Promise<void> {
    capture();
    const step = current;
    if (!step || !entries[step.key]?.conflict) return;
    try {
      imported.delete(step.key);
      const drafts = await readServer('Sign in again to save the recovered version.');
      const { pending, conflict, ...entry } = entries[step.key]!;
      change(step.key, { ...entry, revision: drafts[step.key]?.revision ?? 0, dirty: true, localAt: stamp() });
      say('Saved on this device · securing on server…');
      await flush();
    } catch (failure) {
      say((failure as Error).message);
    }
  }

  function takeFrom(theirs: Entries | undefined): void {
    const taken = better(theirs ?? {});
    const keys = Object.keys(taken);
    if (keys.length === 0) return;
    entries = { ...entries, ...taken };
    for (const key of keys) {
      if (taken[key]!.dirty) imported.add(key);
      else imported.delete(key);
    }
    if (!current || !keys.includes(current.key)) return;
    current = undefined;
    beginAnew();
  }

  /** What others have told. A word that is being composed is somebody's own before it is compared with that. */
  const told: (Entries | undefined)[] = [];
  const takeTold = whenHandsAreFree(() => {
    for (const theirs of told.splice(0)) takeFrom(theirs);
  });
  const hear = (theirs: Entries | undefined): void => {
    told.push(theirs);
    takeTold();
  };
  /** Another window, or another device, may have gone on with a step, or brought it to its end. */
  let isLooking = false;
  async function lookAgain(): Promise<void> {
    hear(readDevice());
    // Whoever comes back is told so twice.
    if (isLooking) return;
    isLooking = true;
    const drafts = await readServer('').catch(() => undefined);
    isLooking = false;
    if (drafts) hear(reconciled({}, drafts));
  }

  addEventListener('online', () => void flush());
  addEventListener('storage', ({ key, newValue }) => {
    if (key === deviceKey && newValue) hear(readDevice(newValue));
  });
  whenBack(lookAgain);
  document.addEventListener('visibilitychange', () => (document.hidden ? saveNow() : void lookAgain()));
  addEventListener('pagehide', saveNow);
  addEventListener('beforeunload', capture);
  setInterval(() => void flush(), AGAIN);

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
      const left = isAsked && Object.values(entries).find(({ key }) => isAsked(key));
      return left && { key: left.key, signature: signatureOf(left.fields), record: left.record };
    },
    submitted(record, token) {
      if (!token) return;
      capture();
      if (!entries[token.key]) return;
      const before = entries;
      entries = submitted(entries, token, record, stamp);
      for (const key of Object.keys(entries)) if (entries[key] !== before[key]) imported.delete(key);
      if (current?.key === token.key) {
        // What is typed before the page is drawn anew belongs to the record that was just made.
        if (record) Object.assign(current, { key: draftKey(tabOf(token.key), record), record });
        goOnFrom(current.pane, takenFields(token));
        current.signature = signatureOf(fieldsOf(current.pane));
      }
      writeDevice();
      void flush();
    },
    unsaved: () => unsavedNew(entries),
    flush,
    control: bar.control,
  };
}
