// A green certificate as it is framed, and the code that leads to it. Whoever holds one can check it, so both are public.

import QRCode from 'qrcode';
import type { GreenCertificate } from '#company-register/rules/certificates.ts';
import { forGuests } from '../base/people/access.ts';
import type { App, Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { openedAt } from '../base/requests/opened-at.ts';
import { GREEN_SETTINGS } from '../green-certificates/settings.ts';
import { certificateByNumber, type Kept } from '../green-certificates/store.ts';
import { certificatePicture, picturePdf } from './artwork/pictures.ts';
import { GREEN_PAPER, GREEN_REVERSE } from './artwork/routes.ts';
import { type Green, greenWords, stamped } from './certificate-words.ts';
import { EXAMPLE_GREEN } from './examples.ts';

const YEAR_MS = 365 * 86_400_000;

const issued = ({ application: { data, kinds }, certificate }: Kept): Green => {
  const { company = '', project = '', sector = '', country = '', framework = '' } = data;
  return {
    certificate: certificate!,
    data: { company, project, sector, country, framework },
    kinds: GREEN_SETTINGS.kinds.filter(([key]) => kinds.includes(key)).map(([, label]) => label),
  };
};

/** Two large pictures, which everybody may ask for: those that were wanted last are kept. */
const drawn = new Map<string, Promise<Uint8Array<ArrayBuffer>>>();
const KEPT = 8;

function paperOf(front: string, reverse: string, title: string): Promise<Uint8Array<ArrayBuffer>> {
  const draw = async (): Promise<Uint8Array<ArrayBuffer>> =>
    picturePdf(await Promise.all([certificatePicture(GREEN_PAPER, front), certificatePicture(GREEN_REVERSE, reverse)]), title);
  const known = drawn.get(front) ?? draw();
  drawn.delete(front);
  drawn.set(front, known);
  known.catch(() => drawn.delete(front));
  if (drawn.size > KEPT) drawn.delete(drawn.keys().next().value!);
  return known;
}

/** `over` lies across both sides of one that does not hold. */
async function answerPdf(asked: Asked, green: Green, over = ''): Promise<Response> {
  const { look } = GREEN_PAPER;
  // Its code leads here again.
  const { front, reverse } = greenWords(green, new URL(asked.req.path, openedAt(asked)).href, look);
  const stamp = over && stamped(over, look);
  return asked.body(await paperOf(front + stamp, reverse + stamp, `Green certificate ${green.certificate.number}`), 200, {
    'Content-Type': 'application/pdf',
    'Cache-Control': 'no-cache',
  });
}

export function greenPaperRoutes(app: App, { database }: Platform): void {
  const found = (number: string): Kept => certificateByNumber(database, number) ?? refuse(404, 'There is no such certificate.');

  app.get('/exchange/green/example.pdf', forGuests, (asked) => {
    const now = Date.now();
    const day = (time: number): string => new Date(time).toISOString();
    const certificate: Omit<GreenCertificate['certificate'], 'qr'> = {
      number: 'QCH-EXAMPLE',
      issuedAt: day(now),
      validUntil: day(now + YEAR_MS),
    };
    return answerPdf(asked, { ...EXAMPLE_GREEN, certificate }, 'EXAMPLE');
  });
  app.get('/exchange/green/:file{QCH-[\\w-]+\\.pdf}', forGuests, (asked) => {
    const kept = found(asked.req.param('file').slice(0, -4));
    return answerPdf(asked, issued(kept), kept.status === 'certified' ? '' : kept.status.toUpperCase());
  });
  app.get('/exchange/green/:number{QCH-[\\w-]+}/code.png', forGuests, async (asked) => {
    const { number } = found(asked.req.param('number')).certificate!;
    const picture = await QRCode.toBuffer(new URL(`/exchange/green/${number}.pdf`, openedAt(asked)).href, { margin: 1, width: 480 });
    return asked.body(new Uint8Array(picture), 200, { 'Content-Type': 'image/png', 'Cache-Control': 'public, max-age=86400' });
  });
}
