// The steps of one person as this window knows them. The device keeps a copy, which all windows of that person read and write.
import { type Entries, type RegisterDraftEntry, takenOver } from '../rules/drafts.ts';

export interface KeptSteps {
  readonly owner: string;
  readonly entries: Entries;
  /** Changed in another window, which sends them itself. */
  readonly imported: Set<string>;
  /** With a save on its way to the server. */
  readonly busy: Set<string>;
  /** The device takes no copy: only this window has what is typed. */
  readonly isStorageLost: boolean;
  change(key: string, entry: RegisterDraftEntry): void;
  changeAll(after: Entries): void;
  /** Takes the steps that others know better, and says which these are. */
  takeOver(theirs: Entries): string[];
  readDevice(): Entries;
  /** Another window has written the device's copy. */
  whenWritten(hear: (theirs: Entries) => void): void;
}

export function keptSteps(owner: string): KeptSteps {
  const deviceKey = `zunt-register-recovery:${owner}`;
  const imported = new Set<string>();
  const busy = new Set<string>();
  let isStorageLost = false;
  let entries = readDevice();

  function readDevice(): Entries {
    try {
      return entriesIn(localStorage.getItem(deviceKey));
    } catch {
      isStorageLost = true;
      return {};
    }
  }

  const better = (theirs: Entries): Entries =>
    takenOver(entries, theirs, { isMine: (key) => !imported.has(key), isSending: (key) => busy.has(key) });

  function changeAll(after: Entries): void {
    entries = after;
    try {
      // What another window has written since this one looked stays there.
      localStorage.setItem(deviceKey, JSON.stringify({ ...entries, ...better(readDevice()) }));
      isStorageLost = false;
    } catch {
      isStorageLost = true;
    }
  }

  return {
    owner,
    get entries() {
      return entries;
    },
    imported,
    busy,
    get isStorageLost() {
      return isStorageLost;
    },
    change: (key, entry) => changeAll({ ...entries, [key]: entry }),
    changeAll,
    takeOver(theirs) {
      const taken = better(theirs);
      entries = { ...entries, ...taken };
      for (const [key, { dirty }] of Object.entries(taken)) {
        if (dirty) imported.add(key);
        else imported.delete(key);
      }
      return Object.keys(taken);
    },
    readDevice,
    whenWritten: (hear) =>
      addEventListener('storage', ({ key, newValue }) => {
        if (key === deviceKey && newValue) hear(entriesIn(newValue));
      }),
  };
}

function entriesIn(json: string | null): Entries {
  try {
    const read: unknown = JSON.parse(json || '{}');
    return read && typeof read === 'object' ? (read as Entries) : {};
  } catch {
    return {};
  }
}
