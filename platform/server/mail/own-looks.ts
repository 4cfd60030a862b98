// How a mailbox shows itself: the signature below its mails, and the logo of its business.

import { SIGNATURE_MAX_HTML_CHARACTERS, sanitizeRichText } from '#mail/rules/sanitise.ts';
import { signatureHtml } from '#signature/rules/block.ts';
import { normalizedDraft, type SignatureDraft } from '#signature/rules/draft.ts';
import { upTo } from '../base/access.ts';
import { type Database, row, run } from '../base/database.ts';
import { anything, readFields } from '../base/fields.ts';
import type { Platform, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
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

export function keepLooks(database: Database, mailbox: string, looks: Partial<Looks>): void {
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

const MOST = 1_000_000;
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
const signatureFields = Object.fromEntries(SIGNATURE_FIELDS.map((name) => [name, anything]));

export const mailboxLooks: Subsystem = {
  name: 'mailbox-looks',
  tables: [
    "create table mailbox_looks (mailbox text primary key references mailboxes on delete cascade, signature text not null default '', logo text not null default '', logo_description text not null default '');",
  ],
  routes(app, platform) {
    app.put('/api/mailboxes/:id/signature', upTo(MOST), async (asked) => {
      const mailbox = requireMailbox(platform, asked.get('person'), asked.req.param('id'));
      const signature = soundSignature(mailbox, await readFields(asked, signatureFields));
      if (!signature.name || !signature.occupation) refuse(400, 'Complete the signature name, name and position');
      if (signatureHtml(signature, true).length > SIGNATURE_MAX_HTML_CHARACTERS) refuse(413, 'This signature is too large for a mail.');
      keepLooks(platform.database, mailbox.id, { signature: JSON.stringify(signature) });
      return asked.json({ signature });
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
  const signature = soundSignature(mailbox, { name: mailbox.display_name, scaleVersion: 6, imageSize: 150, fontSize: 21.9, ...looks });
  keepLooks(database, id, { signature: JSON.stringify(signature) });
}
