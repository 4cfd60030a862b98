// The mailbox, its folders, and the list anew.
import { $$ } from '#page/dom.ts';
import { ALL_MAILBOXES, rememberAllMailboxes } from '#page/people/all-mailboxes.ts';
import { listAllMailboxes } from '#page/people/person.ts';
import { services } from '#page/services.ts';
import { stepWhileOpen } from '#windows/back/back-steps.ts';
import { $ } from './dom.ts';
import { loadMessages, refreshMessages } from './load.ts';
import { switchActiveMailbox } from './mailbox-choice.ts';
import type { MailFolder } from './rules/folders.ts';
import { state } from './state.ts';

export async function chooseFromList(value: string): Promise<void> {
  void services.shell?.endSearch();
  const all = value === ALL_MAILBOXES;
  listAllMailboxes(all);
  rememberAllMailboxes(all);
  services.shell?.closeMobileNav();
  // Among all of them somebody writes as themselves, whosever mailbox they come from.
  const chosen = all ? state.mailboxes[0]!.id : value;
  await (all && chosen === state.homeProfile ? loadMessages() : switchActiveMailbox(chosen));
}

/** On a phone Back leads from every other folder to the inbox. */
const folderStep = stepWhileOpen(() => openFolder($('.folder-item[data-folder="inbox"]')!));

export async function openFolder(chosen: HTMLElement): Promise<void> {
  // What was looked for in the last folder must not hide the mails of this one.
  void services.shell?.endSearch();
  state.folder = chosen.dataset.folder as MailFolder;
  for (const item of $$('.folder-item')) {
    item.classList.toggle('active', item === chosen);
    item.ariaCurrent = String(item === chosen);
  }
  services.shell?.showView('mail');
  folderStep(state.folder !== 'inbox');
  await loadMessages();
}

export async function refresh(): Promise<void> {
  if (services.shell?.hasStarted()) return refreshMessages();
  // The page has not started yet: there is no mailbox to ask for.
  $('#messageTotal').textContent = 'Loading…';
  return services.shell?.initMailboxes();
}
