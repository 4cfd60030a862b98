// What a server that judges faces offers beside the bio scan: a live check against the ID, on a page of its own, and an analysis of what
// was sent. One that leaves this to people tells of neither.
import { api } from '#page/asking/api.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';
import { isWrittenSaved } from '#page/forms/written-first.ts';
import { fill } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import type { Ways } from '../documents.ts';
import { $ } from '../dom.ts';
import { LEGAL_DETAILS } from '../profile.ts';
import type { KycStatus } from '../rules/kyc-status.ts';
import { analysisLine } from '../rules/step-words.ts';

export function renderLiveCheck({ bio, identityEngine, documents }: KycStatus, change: Ways['change']): void {
  const post = <Answer>(path: string): Promise<Answer> => api<Answer>(`/kyc/api/${path}`, { method: 'POST', body: '{}' });
  const button = (words: string, work: () => Promise<unknown>): HTMLElement =>
    h(
      'button',
      { class: 'button', type: 'button', onclick: ({ currentTarget }: Event) => act(currentTarget as HTMLButtonElement, work) },
      words,
    );
  // Another site's page shows itself in no frame.
  const verify = async (): Promise<void> =>
    (window.top ?? window).location.assign((await post<{ url: string }>('face-verification/start')).url);
  const finish = (): Promise<void> => change(() => post<KycStatus>('face-verification/finish'));
  const analyse = async (): Promise<void> => {
    await change(() => post<KycStatus>('identity/analyze'));
    toast('Identity analysis saved for review.');
  };
  const isPending = bio?.verification === 'pending';
  const isOffered = isPending || bio?.verification === 'ready';
  const isJudged = !!bio?.at && !!identityEngine?.available;
  const whole = documents.id?.files?.length ? 'Analyze my ID and live face' : 'Analyze my live face';
  fill(
    $('#kycBioLive'),
    isOffered && h('p', {}, 'ZUNT will compare your live face with the ID in your Vadozud Evereravo.'),
    isOffered && button(isPending ? 'Start a new live check' : 'Verify my live face against my ID', verify),
    isPending && button('Check verification result', finish),
    isJudged && button(whole, analyse),
    isJudged && bio.analysis && h('p', {}, analysisLine(bio.analysis)),
  );
}

async function act(button: HTMLButtonElement, work: () => Promise<unknown>): Promise<void> {
  setLoading(button, true);
  try {
    if (await isWrittenSaved(LEGAL_DETAILS)) await work();
  } catch (failure) {
    toast((failure as Error).message, 'error');
  } finally {
    setLoading(button, false);
  }
}
