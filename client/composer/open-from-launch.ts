// Brings the compose window to what its address asks for.
import type { MailMessage } from '#mail/services.ts';
import { api } from '#page/asking/api.ts';
import { toast } from '#page/drawing/toast.ts';
import { takeAttachment } from '#page/files/hand-overs.ts';
import { state } from '#page/state.ts';
import { openCompose, openServerDraft } from './compose.ts';
import { handOverCopies } from './sending/device-copies.ts';

const MODES = ['reply', 'replyAll', 'forward'] as const;

/** Opens a draft, an answer to a message, or a new one. */
export async function openComposeFromLaunch(params: URLSearchParams): Promise<void> {
  const [written, draft] = [params.get('written'), params.get('draft')];
  // The window was loaded again while somebody wrote in it.
  if (written) await handOverCopies();
  if (written && (await openServerDraft(written, { quietly: true }))) return;
  if (draft && (await openServerDraft(draft))) return;
  const mode = MODES.find((one) => one === params.get('compose')) ?? 'new';
  const answered = mode === 'new' ? undefined : await readAnswered(params.get('message') ?? '');
  await openCompose(answered ? mode : 'new', answered);
  if (mode === 'new') takeAttachment(params.get('attach') ?? '');
}

async function readAnswered(id: string): Promise<MailMessage | undefined> {
  const { profile } = state;
  try {
    const message = await api<MailMessage>(`/api/mail/${encodeURIComponent(id)}?${new URLSearchParams({ profile })}`);
    return { ...message, profile };
  } catch (failure) {
    toast((failure as Error).message, 'error');
    return undefined;
  }
}
