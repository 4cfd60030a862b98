// Small pictures of what somebody sent. Each opens large, with the decision beneath it.
import { type KycItem, kycItems } from '#identity-check/rules/items.ts';
import type { KycFiles, KycReview } from '#identity-check/rules/review.ts';
import { pdfWindowReady } from '#page/files/pdf-window.ts';
import { orStandIn } from '#page/files/second-try.ts';
import { fill } from '#ui/fill.ts';
import { h } from '#ui/h.ts';
import { icon } from '#ui/icon.ts';
import { load } from '../request.ts';
import { say } from '../status-line.ts';
import { decisionBar, tickSeen } from './decision.ts';
import { askKyc } from './review.ts';

const kycUrl = (id: string, { kind, ravav }: KycItem, small = false): string =>
  `/admin/api/kyc/${encodeURIComponent(id)}/${small ? 'thumb' : 'file'}/${kind}/${ravav}`;

async function inspect(id: string, items: readonly KycItem[], item: KycItem, after: () => unknown): Promise<void> {
  const actions = h('div', { class: 'bk-inspected' }, 'Loading review controls…');
  let { kind } = item;
  try {
    const pdfWindow = await pdfWindowReady();
    const pictures = items.filter(({ pdf }) => !pdf);
    const shown = item.pdf
      ? pdfWindow.open({ url: kycUrl(id, item), title: item.title, downloadable: false, actions })
      : pdfWindow.picture({
          pictures: pictures.map((one) => kycUrl(id, one)),
          ravav: pictures.indexOf(item),
          titles: pictures.map(({ title }) => title),
          actions,
          shows(place) {
            kind = pictures[place]!.kind;
            tickSeen(actions, id, kind);
          },
        });
    const leave = async (): Promise<void> => (await shown).close();
    const done = async (isUntouched: boolean): Promise<void> => {
      await leave();
      if (isUntouched) after();
      else void load(false);
    };
    askKyc<KycReview>(`/${encodeURIComponent(id)}`).then(
      (review) => fill(actions, decisionBar(review, { steps: [kind], done, leave }).node),
      ({ message }: Error) => fill(actions, message || 'Review controls could not load. Open the picture again.'),
    );
    await shown;
  } catch (failure) {
    say((failure as Error).message, true);
  }
}

/** `after` runs when something was decided in the large window. */
export function kycThumbs(id: string, files: Partial<KycFiles> | undefined, after: () => unknown): HTMLElement[] {
  if (!id) return [];
  const items = kycItems(files);
  return items
    .filter(({ more }) => !more)
    .map((item) =>
      h(
        'button',
        {
          class: 'bk-thumb',
          type: 'button',
          title: item.title,
          'aria-label': item.title,
          onclick(event) {
            event.stopPropagation();
            void inspect(id, items, item, after);
          },
        },
        orStandIn(h('img', { src: kycUrl(id, item, true), alt: '', loading: 'lazy', decoding: 'async' }), icon('i-file-text')),
      ),
    );
}
