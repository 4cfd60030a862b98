// Before a step that follows from what a form says, such as the formation, whatever is written there is saved.

const savers = new Map<string, () => Promise<boolean>>();
/** The last save of each record. */
const last = new Map<string, Promise<unknown>>();

/** `save` saves what is written of a record, if anything is; false when its person turned back. */
export const saveFirst = (record: string, save: () => Promise<boolean>): void => void savers.set(record, save);

/** Saves once the one before has its answer: of two at a time the later would take back what the other has brought. */
export function saveInTurn(record: string, save: () => Promise<boolean>): Promise<boolean> {
  const saved = Promise.resolve(last.get(record)).then(save);
  last.set(
    record,
    saved.catch(() => {}),
  );
  return saved;
}

/** False when the step has to wait: its person went back to what they write. */
export const isWrittenSaved = (record: string): Promise<boolean> => saveInTurn(record, async () => (await savers.get(record)?.()) ?? true);
