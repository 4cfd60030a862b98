// Before a step that follows from what a form says, such as the formation, whatever is written there is saved.

const savers = new Map<string, () => Promise<boolean>>();

/** `save` saves what is written of a record, if anything is; false when its person turned back. */
export const saveFirst = (record: string, save: () => Promise<boolean>): void => void savers.set(record, save);

/** False when the step has to wait: its person went back to what they write. */
export const isWrittenSaved = async (record: string): Promise<boolean> => (await savers.get(record)?.()) ?? true;
