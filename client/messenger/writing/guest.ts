// Writing to somebody outside the platform: by a link that opens their messenger, or by e-mail.

import type { SendResult } from '#composer/rules/records.ts';
import { judgeSend, waitingNotice } from '#composer/rules/send-answer.ts';
import { phoneWays } from '#contacts/rules/reach.ts';
import { api } from '#page/asking/api.ts';
import { $$ } from '#page/dom.ts';
import { toast } from '#page/drawing/toast.ts';
import { openWay } from '#page/own-windows/outside.ts';
import { mailConfirmation } from '#page/page-settings.ts';
import { busyToTheEnd } from '#page/sending/busy.ts';
import { requestIds, sendOnce } from '#page/sending/request-ids.ts';
import { $ } from '../dom.ts';
import { chatKey } from '../place.ts';
import type { ChatEntry } from '../rules/records.ts';
import { state } from '../state.ts';
import { returnWords, takeWords } from './writing-box.ts';

const WAYS = ['whatsapp', 'sms', 'email'] as const;
type GuestWay = (typeof WAYS)[number];
const MOST_SUBJECT = 80;
const ids = requestIds();

export function guestWays({ kind, phone = '', email }: ChatEntry): ReadonlySet<GuestWay> {
  const ways = new Set<GuestWay>();
  if (kind !== 'contact') return ways;
  if (phoneWays(phone)) ways.add('whatsapp').add('sms');
  if (email) ways.add('email');
  return ways;
}

const wayButtons = (): HTMLElement[] => $$('[data-send-way]', $('#chatSendWays'));

export function showGuestWays(entry: ChatEntry): void {
  const ways = guestWays(entry);
  $('#chatSendWays').hidden = ways.size === 0;
  for (const button of wayButtons()) button.hidden = !ways.has(button.dataset.sendWay as GuestWay);
}

export const firstGuestWay = (): string | undefined => wayButtons().find(({ hidden }) => !hidden)?.dataset.sendWay;

/** Sends what stands in the writing box to the open guest contact. */
export async function sendToGuest(way: string): Promise<void> {
  const { chatEntry: guest, profile } = state;
  if (guest?.kind !== 'contact') return;
  const chat = chatKey(guest.key);
  const box = $('#teamMessageBody');
  const text = box.value.trim();
  if (!text) {
    box.focus();
    return;
  }
  const links = phoneWays(guest.phone ?? '');
  // A browser opens another app or window only for a press, and the assistant sends without one.
  if (way !== 'email' && links && navigator.userActivation?.isActive === false) {
    const button = wayButtons().find(({ dataset }) => dataset.sendWay === way);
    toast(`Press "${button?.textContent}" above your message to send it`, 'error');
    return;
  }
  if (way === 'whatsapp' && links) openWay(`${links.whatsapp}?text=${encodeURIComponent(text)}`);
  else if (way === 'sms' && links) openWay(`${links.sms}?&body=${encodeURIComponent(text)}`);
  else if (way !== 'email' || !guest.email) return;
  const { messageSealed: sealed } = state;
  const words = takeWords();
  if (way !== 'email') return;
  // They stand nowhere else until the mail has gone.
  const hasGone = await busyToTheEnd(() => sendMail(profile, guest, text));
  if (!hasGone) returnWords(chat, { ...words, sealed });
}

/** True when the mail has gone; the person is told either way. */
async function sendMail(profile: string, { email, nickname, name }: ChatEntry, text: string): Promise<boolean> {
  const mail = { profile, to: email, subject: [...text.split('\n')[0]!].slice(0, MOST_SUBJECT).join(''), body: text };
  try {
    const answer = await sendOnce(ids, mail, (requestId) => {
      const body = JSON.stringify({ ...mail, confirmation_phrase: mailConfirmation, requestId });
      return api<SendResult>('/api/mail/send', { method: 'POST', body });
    });
    const judgement = judgeSend(answer);
    if (!judgement.done) throw new Error(judgement.reason);
    toast(waitingNotice(answer) ?? `Sent to ${nickname || name}`);
    return true;
  } catch (failure) {
    toast((failure as Error).message, 'error');
    return false;
  }
}
