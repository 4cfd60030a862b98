// What the desk knows of the identity checks: the list, and the one that is open. A late answer never takes the place of a newer one.

import type { BioMode, KycListItem, KycReview } from '#identity-check/rules/review.ts';
import { requestIds, sendOnce } from '#page/sending/request-ids.ts';
import { newest } from '#ui/newest.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { ask } from '../ask.ts';
import { render } from '../page.ts';
import { say } from '../status-line.ts';

const OTHERWISE = 'The bank is not available';

const ofThisPage = requestIds();
/** What is written is carried out once, also where its answer was lost. */
export function askKyc<Answer>(path: string, body?: object, ids: Parameters<typeof sendOnce>[0] = ofThisPage): Promise<Answer> {
  const address = `/admin/api/kyc${path}`;
  if (!body) return ask<Answer>(address, { otherwise: OTHERWISE });
  return sendOnce(ids, [address, body], (requestId) => ask<Answer>(address, { body: { ...body, requestId }, otherwise: OTHERWISE }));
}

export const kyc: { items?: KycListItem[]; failure: string; open: string; review?: KycReview; bioMode?: BioMode } = {
  failure: '',
  open: '',
};

const lists = newest();
const reviews = newest();

export async function loadKyc(): Promise<void> {
  const wanted = lists();
  try {
    const { items } = await askKyc<{ items: KycListItem[] }>('');
    if (!wanted()) return;
    Object.assign(kyc, { items, failure: '' });
  } catch (failure) {
    if (!wanted()) return;
    kyc.failure = (failure as Error).message;
  }
  render();
  if (kyc.open) await showKyc(kyc.open);
}

async function showKyc(id: string): Promise<void> {
  const wanted = reviews();
  kyc.open = id;
  // Nobody decides on one person with another's papers before them.
  if (kyc.review?.id !== id) {
    kyc.review = undefined;
    render();
  }
  try {
    const review = await askKyc<KycReview>(`/${encodeURIComponent(id)}`);
    if (!wanted()) return;
    kyc.review = review;
    render();
  } catch (failure) {
    if (wanted()) say((failure as Error).message, true);
  }
}

/** Shows one and brings it into sight. The list that somebody picks from stays where it is while both can be seen. */
export async function openKyc(id: string, isPicked = false): Promise<void> {
  const isThere = stillThere();
  await showKyc(id);
  const detail = document.querySelector('.bk-kyc-detail');
  if (!detail || !isThere() || (isPicked && detail.getBoundingClientRect().top < innerHeight * 0.75)) return;
  detail.scrollIntoView({ behavior: 'smooth', block: 'start' });
}
