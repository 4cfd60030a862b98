// What the launch address asks a page to show, in the order in which it is served.

export type DeepLink =
  | {
      to:
        | 'chat window'
        | 'home mailbox'
        | 'mail list'
        | 'signature'
        | 'contacts'
        | 'letter'
        | 'letter gallery'
        | 'conference'
        | 'compose'
        | 'message';
    }
  | { to: 'view'; name: 'documents' | 'settings' | 'mail' }
  | { to: 'messages'; room: string | null }
  /** An invitation to a play room, to be passed on in a chat. */
  | { to: 'invitation'; room: string }
  /** The way back from connecting an address book elsewhere. */
  | { to: 'contact sync'; connected: string | null; error: string | null };

export interface DeepLinks {
  /** Part of the start. */
  first: DeepLink[];
  /** Served once the page counts as started. */
  afterwards: DeepLink[];
}

export function deepLinks(query: URLSearchParams, { inPage, cockpitPart }: { inPage: boolean; cockpitPart: boolean }): DeepLinks {
  const first: DeepLink[] = [];
  const afterwards: DeepLink[] = [];
  const embed = query.get('embed');

  if (embed === 'messages') first.push({ to: 'chat window' });
  if (embed === 'compose') first.push({ to: 'home mailbox' });
  else if (embed !== 'message' && !cockpitPart) first.push({ to: 'mail list' });
  if (query.get('view') === 'messages') first.push({ to: 'messages', room: query.get('room')?.slice(0, 32).toUpperCase() ?? null });
  const playInvite = query.get('playInvite') ?? '';
  if (/^[0-9A-F]{10}$/.test(playInvite)) first.push({ to: 'invitation', room: playInvite });
  if (query.get('signature') === '1') first.push({ to: 'signature' });
  if (embed === 'contacts') first.push({ to: 'contacts' });
  if (embed === 'letter') first.push({ to: inPage || query.get('room') === '1' ? 'letter' : 'letter gallery' });
  if (embed === 'documents' || embed === 'settings' || embed === 'mail') first.push({ to: 'view', name: embed });
  if (embed === 'conference') first.push({ to: 'conference' });

  if (embed === 'compose') afterwards.push({ to: 'compose' });
  if (embed === 'message') afterwards.push({ to: 'message' });
  const connected = query.get('contactSyncConnected');
  const error = query.get('contactSyncError');
  if (connected !== null || error !== null) afterwards.push({ to: 'contact sync', connected, error });
  return { first, afterwards };
}
