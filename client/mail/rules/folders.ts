/** The folders of every mailbox and what people call them. */
export const FOLDER_NAMES = {
  inbox: 'Inbox',
  outbox: 'Outbox',
  sent: 'Sent',
  drafts: 'Drafts',
  spam: 'Spam',
  archive: 'Archive',
  trash: 'Deleted',
} as const;

export type MailFolder = keyof typeof FOLDER_NAMES;

export const isFolder = (key: unknown): key is MailFolder => typeof key === 'string' && Object.hasOwn(FOLDER_NAMES, key);
