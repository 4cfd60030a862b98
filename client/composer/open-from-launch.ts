// Brings the compose window to what its address asks for.
import type { MailSummary } from '#mail/services.ts';
import { api } from '#page/api.ts';
import { mailboxWork } from '#page/mailbox-work.ts';
import { services } from '#page/services.ts';
import { state } from '#page/state.ts';
import { toast } from '#page/toast.ts';

const MODES = ['reply', 'replyAll', 'forward'] as const;

/** Opens a draft, an answer to a message, or a new one. */
export async function openComposeFromLaunch(params: URLSearchParams): Promise<void> {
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
