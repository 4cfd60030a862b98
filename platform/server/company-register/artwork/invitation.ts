// Invitations to the register: a mail in the member's own name, with the picture of the tower and the way to the page.

import { randomUUID } from 'node:crypto';
import sharp from 'sharp';
import type { RegisterPageConfig } from '#company-register/rules/page-config.ts';
import { isAddress } from '#composer/rules/recipients.ts';
import { forGuests } from '../../base/people/access.ts';
import type { App, Platform } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { readFields, textUpTo } from '../../base/requests/fields.ts';
import { openedAt } from '../../base/requests/opened-at.ts';
import { escapeText } from '../../base/site/pages.ts';
import { answerUnlessKept } from '../../base/site/unchanged.ts';
import { sendMessage } from '../../composer/sending.ts';
import { ownMailbox } from '../../mail/mailboxes.ts';
import { towerPicture } from './tower.ts';

const PICTURE = '/exchange/register/invitation/tower.jpg';
const WIDEST = 960;

export const INVITATION: RegisterPageConfig['invitation'] = {
  subject: 'You are invited to ZUNT XCHG',
  message: 'I found a place where a company is formed, run and traded, all on one page. Have a look:',
  points: [
    'Form a public company in five steps, with a board, books and a bank account',
    'Choose its stock certificates and print them',
    'Bring it to the exchange when it is ready',
  ],
  send: '/exchange/register/invitation',
  image: PICTURE,
  picture: PICTURE,
};

export function invitationRoutes(app: App, platform: Platform): void {
  const drawn = new Map<number, Promise<Uint8Array<ArrayBuffer>>>();
  app.get(PICTURE, forGuests, async (asked) => {
    // A few widths, whatever is asked for.
    const width = [480, 640].find((size) => size === Number(asked.req.query('w'))) ?? WIDEST;
    const draw = async () => new Uint8Array(await sharp(Buffer.from(towerPicture())).resize(width).jpeg({ quality: 84 }).toBuffer());
    if (!drawn.has(width)) drawn.set(width, draw());
    return answerUnlessKept(asked, await drawn.get(width)!, { 'Content-Type': 'image/jpeg', 'Cache-Control': 'public, max-age=86400' });
  });

  app.post(INVITATION.send, async (asked) => {
    const { to, message, tab } = await readFields(asked, { to: textUpTo(254), message: textUpTo(600), tab: textUpTo(40) });
    if (!isAddress(to)) refuse(400, 'Enter the email address');
    const mailbox = ownMailbox(platform.database, asked.get('person').id);
    if (!mailbox) refuse(403, 'Only a registered user invites by email.');
    const link = `${openedAt(asked)}/exchange/register?tab=${encodeURIComponent(tab)}`;
    const paragraphs = [message, ...INVITATION.points.map((point) => `- ${point}`), link].filter(Boolean);
    const words = paragraphs.slice(0, -1).map((line) => `<p>${escapeText(line)}</p>`);
    // The same once more is not delivered twice.
    const sent = await sendMessage(
      platform,
      mailbox,
      {
        profile: mailbox.id,
        to,
        cc: '',
        bcc: '',
        subject: INVITATION.subject,
        body: paragraphs.join('\n\n'),
        bodyHtml: `${words.join('')}<p><a href="${escapeText(link)}">Open the register</a></p>`,
        forwardedHtml: '',
        signatureHtml: '',
        signaturePlain: '',
        signatureRemoved: true,
        attachments: [],
        encrypted: false,
        fromAddress: '',
      },
      randomUUID(),
    );
    return asked.json(sent);
  });
}
