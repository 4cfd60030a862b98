// How a mailbox shows itself: the signature below its mails, and the logo of its business.

import QRCode from 'qrcode';
import { SIGNATURE_MAX_HTML_CHARACTERS, sanitizeRichText } from '#mail/rules/sanitise.ts';
import { withChanges } from '#page/rules/record-changes.ts';
import { signatureHtml } from '#signature/rules/block.ts';
import { FIRST_SIGNATURE, normalizedDraft, type SignatureDraft } from '#signature/rules/draft.ts';
import { type Database, row, run } from '../base/data/database.ts';
import { readPicture } from '../base/files/read-picture.ts';
import { upTo } from '../base/people/access.ts';
import { newToken } from '../base/people/sessions.ts';
import type { Platform, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { anything, optional, readFields, text, textUpTo } from '../base/requests/fields.ts';
import { openedAt } from '../base/requests/opened-at.ts';
import { recordChanges } from '../base/requests/record-changes.ts';
import { drawLogo } from './draw-logo.ts';
import { type MailboxRow, mailboxById, requireMailbox } from './mailboxes.ts';

interface Looks {
  signature: string;
  logo: string;
  logo_description: string;
}

/** What the mailbox's people are told of it. */
export function looksOf(database: Database, mailbox: string) {
  const looks = row<Looks>(database, 'select * from mailbox_looks where mailbox = ?', mailbox);
  return {
    ...(looks?.signature && { signature: JSON.parse(looks.signature) as SignatureDraft }),
    businessLogo: looks?.logo ?? '',
    businessLogoDescription: looks?.logo_description ?? '',
  };
}

export const signatureOf = (database: Database, mailbox: string): SignatureDraft | undefined => looksOf(database, mailbox).signature;

function logoOf(database: Database, mailbox: string) {
  const { businessLogo, businessLogoDescription } = looksOf(database, mailbox);
  return { businessLogo, businessLogoDescription };
}

const LONGEST_DESCRIPTION = 2000;
const LOGO_SIDE = 320;

/** Every page begins with the logos of its person's mailboxes, so they are kept small. */
async function smallLogo(address: string): Promise<string> {
  const content = /^data:image\/(?:png|jpe?g|gif|webp);base64,([\w+/=]+)$/i.exec(address)?.[1];
  if (!content) refuse(400, 'Choose a PNG, JPEG, GIF or WebP image');
  const bytes = await readPicture(Buffer.from(content, 'base64'), (picture) =>
    picture.rotate().resize(LOGO_SIDE, LOGO_SIDE, { fit: 'inside', withoutEnlargement: true }).webp().toBuffer(),
  ).catch(() => refuse(400, 'This picture could not be read.'));
  return `data:image/webp;base64,${bytes.toString('base64')}`;
}

function keepLooks(database: Database, mailbox: string, looks: Partial<Looks>): void {
  run(database, 'insert into mailbox_looks (mailbox) values (?) on conflict do nothing', mailbox);
  for (const [name, value] of Object.entries(looks))
    run(database, `update mailbox_looks set ${COLUMNS[name as keyof Looks]} = ? where mailbox = ?`, value, mailbox);
}
const COLUMNS: Record<keyof Looks, string> = { signature: 'signature', logo: 'logo', logo_description: 'logo_description' };

/** The record as it may be kept. What stands in it goes out with every mail. */
export function soundSignature({ address }: MailboxRow, given: object): SignatureDraft {
  const restricted = (markup: string): string => sanitizeRichText(markup, '', { allowEmpty: true, imageSrcPattern: NOTHING }).html;
  return normalizedDraft(given, { email: address }, restricted);
}
const NOTHING = /(?!)/;

export function keepSignature(database: Database, mailbox: MailboxRow, given: object): SignatureDraft {
  const signature = soundSignature(mailbox, given);
  if (signatureHtml(signature, true).length > SIGNATURE_MAX_HTML_CHARACTERS) refuse(413, 'This signature is too large for a mail.');
  keepLooks(database, mailbox.id, { signature: JSON.stringify(signature) });
  return signature;
}

/** What a request with a signature may hold. */
export const MOST_SIGNED = 1_000_000;
const SIGNATURE_FIELDS = [
  'scaleVersion',
  'template',
  'label',
  'name',
  'occupation',
  'phone',
  'email',
  'textHtml',
  'image',
  'imageAspect',
  'imageSize',
  'fontSize',
  'color',
  'websiteLines',
] as const satisfies (keyof SignatureDraft)[];
export const signatureFields = Object.fromEntries(SIGNATURE_FIELDS.map((name) => [name, anything]));

export const mailboxLooks: Subsystem = {
  name: 'mailbox-looks',
  tables: [
    "create table mailbox_looks (mailbox text primary key references mailboxes on delete cascade, signature text not null default '', logo text not null default '', logo_description text not null default '');",
  ],
  routes(app, platform) {
    app.put('/api/mailboxes/:id/signature', upTo(MOST_SIGNED), async (asked) => {
      const mailbox = requireMailbox(platform, asked.get('person'), asked.req.param('id'));
      const { changes, ...whole } = await readFields(asked, { ...signatureFields, changes: optional(recordChanges) });
      const stored = signatureOf(platform.database, mailbox.id);
      const given = changes && stored ? withChanges(stored, changes, { insist: true }).record : whole;
      const { name, occupation } = soundSignature(mailbox, given);
      if (!name || !occupation) refuse(400, 'Complete the signature name, name and position');
      return asked.json({ signature: keepSignature(platform.database, mailbox, given) });
    });

    app.put('/api/mailboxes/:id/business-logo', async (asked) => {
      const { id } = requireMailbox(platform, asked.get('person'), asked.req.param('id'));
      const { businessLogo, businessLogoDescription } = await readFields(asked, {
        businessLogo: optional(text),
        businessLogoDescription: optional(textUpTo(LONGEST_DESCRIPTION)),
      });
      if (businessLogo !== undefined) keepLooks(platform.database, id, { logo: await smallLogo(businessLogo) });
      if (businessLogoDescription !== undefined) keepLooks(platform.database, id, { logo_description: businessLogoDescription });
      return asked.json(logoOf(platform.database, id));
    });

    app.post('/api/mailboxes/:id/business-logo/generate', async (asked) => {
      const { id } = requireMailbox(platform, asked.get('person'), asked.req.param('id'));
      const { businessLogoDescription } = await readFields(asked, { businessLogoDescription: textUpTo(LONGEST_DESCRIPTION) });
      if (!businessLogoDescription.trim()) refuse(400, 'Describe your business first');
      const logo = await drawLogo(businessLogoDescription);
      keepLooks(platform.database, id, { logo, logo_description: businessLogoDescription });
      return asked.json(logoOf(platform.database, id));
    });

    // Who is invited signs in, or is let in by an administrator: nobody becomes a member by a link alone.
    app.post('/api/mailboxes/:id/referrals', async (asked) => {
      requireMailbox(platform, asked.get('person'), asked.req.param('id'));
      const url = `${openedAt(asked)}/register#invitation=${newToken()}`;
      return asked.json({ qrDataUrl: await QRCode.toDataURL(url, { margin: 2, width: 440 }), url });
    });
  },
  seed(platform) {
    for (const [id, occupation, phone, looks] of EXAMPLES) seedSignature(platform, id, { occupation, phone, ...looks });
  },
};

const EXAMPLES: readonly (readonly [id: string, occupation: string, phone: string, looks?: Partial<SignatureDraft>])[] = [
  ['member', 'Managing Director\nBERG PLC, Vienna', '+43 1 555 0142'],
  ['second', 'Legal Counsel\nZUNT XCHG', '+43 1 555 0177', { color: '#7f172a' }],
  ['third', 'Architect', ''],
];

function seedSignature({ database }: Platform, id: string, looks: Partial<SignatureDraft>): void {
  const mailbox = mailboxById(database, id);
  if (!mailbox) return;
  const signature = soundSignature(mailbox, { ...FIRST_SIGNATURE, name: mailbox.display_name, ...looks });
  keepLooks(database, id, { signature: JSON.stringify(signature) });
}
