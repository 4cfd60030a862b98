// What the buttons for spam and for deleting do in each folder. In Spam and in Deleted the first brings messages back, and from
// Deleted the second lets them go for good.
import { state } from '#page/state.ts';
import type { IconName } from '#ui/icon-names.ts';
import type { MailFolder } from './rules/folders.ts';

const BACK: Partial<Record<MailFolder, string>> = { spam: 'Not spam', trash: 'Restore' };

export const bringsBack = (folder: MailFolder): boolean => folder in BACK;

export const spamAction = (folder: MailFolder): { symbol: IconName; label: string } =>
  bringsBack(folder) ? { symbol: 'i-archive-restore', label: BACK[folder]! } : { symbol: 'i-shield-alert', label: 'Spam' };

/** The open message is one that the shown folder Deleted lists. */
export const selectedMessageIsInDeleted = (): boolean =>
  state.folder === 'trash' && state.messages.some(({ id, profile }) => id === state.selected?.id && profile === state.selected.profile);

export const deleteLabel = (forGood: boolean): string => (forGood ? 'Delete for good' : 'Delete');

export function nameButton(button: HTMLElement, name: string): void {
  button.title = name;
  button.ariaLabel = name;
}
