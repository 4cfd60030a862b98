// A sponsor account's card as a present: a picture of it turning, with a few words, by whichever way the member chooses.

import { setLoading } from '#page/drawing/set-loading.ts';
import { lasting } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { openChannel } from '#windows/channel.ts';
import type {} from '../cards/frames.ts';
import { openCardComposer } from '../own-pages.ts';
import { bank } from '../page.ts';
import { request } from '../request.ts';
import type { SponsoredAccount } from '../rules/records.ts';
import { SHARE_WAYS, type ShareWay, shareText } from '../share-text.ts';
import { say } from '../status-line.ts';

const GIFT_MESSAGE =
  "Congratulations! You received money and a HOLVANT account. Don't forget to validate yourself within the next 30 days.";
const WIDTH = 380;

type GivenCard = NonNullable<SponsoredAccount['cards']>[number];

/** One for each design of a card. */
const giftPictures = new Map<string, File>();
const nameOf = ({ id, designedAt }: GivenCard): string => `${id}|${designedAt}`;

openChannel('zunt-bank-cards').hear(() => giftPictures.clear());

async function giftPicture(card: GivenCard, frame: HTMLIFrameElement): Promise<File> {
  const made = giftPictures.get(nameOf(card));
  if (made) return made;
  const draw = frame.contentWindow?.zuntCardFrames;
  if (!draw) throw new Error('The card is still loading. Try again in a moment.');
  const { frames, delays } = await draw({ width: WIDTH, shared: true });
  const path = `/cards/${encodeURIComponent(card.id)}/turning`;
  const { picture } = await request<{ picture: string }>(path, { method: 'POST', body: { frames, delays } });
  const bytes = Uint8Array.from(atob(picture), (sign) => sign.charCodeAt(0));
  const file = new File([bytes], 'HOLVANT card.gif', { type: 'image/gif' });
  giftPictures.set(nameOf(card), file);
  return file;
}

/** True when the device has shown its own sheet, also when it was put away. */
async function isShared(file: File, text: string): Promise<boolean> {
  try {
    await navigator.share({ files: [file], text, title: 'HOLVANT' });
    return true;
  } catch (failure) {
    return (failure as Error).name === 'AbortError';
  }
}

async function sendGift(
  way: ShareWay,
  account: SponsoredAccount,
  card: GivenCard,
  frame: HTMLIFrameElement,
  button: HTMLButtonElement,
): Promise<void> {
  const text = `${GIFT_MESSAGE} ${location.origin}/marketplace/hall/${encodeURIComponent(bank.division)}/bank`;
  const isNew = !giftPictures.has(nameOf(card));
  try {
    if (isNew) {
      say("Making the card's picture…");
      setLoading(button, true, SHARE_WAYS[way]);
    }
    const file = await giftPicture(card, frame).finally(() => isNew && setLoading(button, false));
    if (navigator.canShare?.({ files: [file] })) {
      if (isNew && navigator.userActivation && !navigator.userActivation.isActive) return say(`Ready - tap ${SHARE_WAYS[way]} again.`);
      if (await isShared(file, text)) return say();
    }
    shareText(way, text, { to: account.holderEmail, subject: 'Your HOLVANT account' });
    say();
  } catch (failure) {
    say((failure as Error).message, true);
  }
}

/** The account's card with the ways to send it. */
export function sponsorCard(account: SponsoredAccount): HTMLElement | undefined {
  const [card] = account.cards ?? [];
  if (!card) return undefined;
  const { id, designedAt } = card;
  return lasting(`gift ${id}`, [designedAt, account.holderEmail], () => {
    const address = `/marketplace/hall/${encodeURIComponent(bank.division)}/bank/cards/${encodeURIComponent(id)}/view`;
    const frame = h('iframe', {
      src: `${address}?d=${encodeURIComponent(designedAt)}`,
      title: `The card of ${account.holderName}`,
      loading: 'lazy',
    });
    const ways = (Object.keys(SHARE_WAYS) as ShareWay[]).map((way) =>
      h(
        'button',
        {
          class: 'button',
          type: 'button',
          onclick: ({ currentTarget }) => void sendGift(way, account, card, frame, currentTarget as HTMLButtonElement),
        },
        SHARE_WAYS[way],
      ),
    );
    const composer = h('button', { class: 'button whole', type: 'button', onclick: () => openCardComposer(card) }, 'Card composer');
    return { node: h('div', { class: 'bk-gift' }, frame, h('div', { class: 'tools' }, !bank.demo && composer, ways)) };
  });
}
