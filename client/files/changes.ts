// What windows tell each other of files. Who shows them reads them anew.
import { tellOtherWindows } from '#page/window-channel.ts';

/** The filed documents that a mailbox may see. */
export const documentsRecord = (mailbox: string): string => `documents/${mailbox}`;
/** The folders of a mailbox. */
export const foldersRecord = (mailbox: string): string => `folders/${mailbox}`;

export const tellFoldersChanged = (mailbox: string): void => tellOtherWindows('record-saved', { record: foldersRecord(mailbox) });
