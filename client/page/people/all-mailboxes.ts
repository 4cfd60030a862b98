// Whether the mail shows one mailbox or all of them together, as this device remembers it.
import { recall, remember } from '../device/device-storage.ts';

const KEY = 'zunt-all-mailboxes';

/** The choice that stands for every mailbox together. */
export const ALL_MAILBOXES = 'all-mailboxes';

export const allMailboxesWanted = (): boolean => recall(KEY) !== 'one';
export const rememberAllMailboxes = (all: boolean): void => remember(KEY, all ? 'all' : 'one');
