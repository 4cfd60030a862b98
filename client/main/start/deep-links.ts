// Shows what the launch address asks for.
import type { MailSummary } from '#mail/services.ts';
import { api } from '#page/api.ts';
import { $ } from '#page/dom.ts';
import { mailboxWork } from '#page/mailbox-work.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.ts';
import { toast } from '#page/toast.ts';
import { openConferenceDialog } from '../own-windows/open-conference.ts';
import type { DeepLink } from '../rules/deep-links.ts';
import { showView } from '../shell/views.ts';

const PLAY_ROOMS = '/marketplace/hall/the-future-of-learning-with-robotics/children';
const MODES = ['reply', 'replyAll', 'forward'] as const;

/** Serves one link. What it gives back is waited for. */
export function serveDeepLink(link: DeepLink, query: URLSearchParams): unknown {
  const { mail, messenger, composer, contacts, letter, calls } = services;
  switch (link.to) {
    case 'chat window':
      showView('messages');
      void messenger?.startChatWindow();
      document.body.classList.remove('zunt-loading');
      return;
    case 'home mailbox':
      return void mail?.workAsHome();
    case 'mail list':
      return mail?.loadMessages();
    case 'messages':
      if (link.room !== null) $('#conferenceRoom').value = link.room;
      return showView('messages');
    case 'invitation':
      return offerInvitation(link.room);
    case 'signature':
      return void setTimeout(() => composer?.openSignatureComposer?.());
    case 'contacts':
      return void contacts?.openContactIncubator(contacts.contactStep(query));
    case 'letter':
      return void letter?.openLetterCreator();
    case 'letter gallery':
      return void letter?.openLetterGallery();
    case 'view':
      return showView(link.name);
    case 'conference':
      return calls && openConferenceDialog();
    case 'compose':
      return openComposeFromLaunch(query);
    case 'message':
      return mail?.openMessageFromLaunch(query);
    case 'contact sync':
      return returnFromContactSync(link);
  }
}

function offerInvitation(room: string): void {
  showView('messages');
  const field = $('#teamMessageBody');
  if (field.value.trim()) {
    toast('Your existing message draft was kept. Copy the invitation from the garden when you are ready.');
    return;
  }
  const address = `${location.origin}${PLAY_ROOMS}?${new URLSearchParams({ universe: 'garden', room })}`;
  field.value = `Come and play with me in the ZUNT Wonder Garden! Choose a pretend name to join my play room: ${address}`;
  field.focus();
}

/** Brings the compose window to what its address asks for: a draft, an answer to a message, or a new one. */
async function openComposeFromLaunch(params: URLSearchParams): Promise<void> {
  const draft = params.get('draft');
  if (draft) return services.composer?.openServerDraft(draft);
  const mode = MODES.find((one) => one === params.get('compose')) ?? 'new';
  if (mode !== 'new') {
    const message = encodeURIComponent(params.get('message') ?? '');
    const { profile, check } = mailboxWork();
    try {
      const answered = await api<MailSummary>(`/api/mail/${message}?${new URLSearchParams({ profile })}`);
      check();
      state.selected = answered;
    } catch (failure) {
      toast((failure as Error).message, 'error');
    }
  }
  await services.composer?.openCompose(state.selected ? mode : 'new');
  if (mode === 'new') services.handOvers?.takeAttachment(params.get('attach') ?? '');
}

function returnFromContactSync({ connected, error }: { connected: string | null; error: string | null }): void {
  const address = new URL(location.href);
  address.searchParams.delete('contactSyncConnected');
  address.searchParams.delete('contactSyncError');
  history.replaceState(history.state, '', address);
  setTimeout(() => {
    services.contacts?.openContactIncubator(() => services.contacts?.toggleContactSyncMenu(true), { step: 'sync' });
    if (connected === 'google') toast('Google Contacts connected');
    else if (error !== null) toast(`Google Contacts could not be connected (${error})`, 'error');
  });
}
