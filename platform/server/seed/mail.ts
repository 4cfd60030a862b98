import type { MailFolder } from '../../../client/mail/rules/folders.ts';
import { run } from '../database.ts';
import { EXAMPLE_PEOPLE } from '../identity.ts';
import { fileMail, type NewAttachment } from '../mail-store.ts';
import type { Platform } from '../platform.ts';
import { examplePdf } from './example-pdf.ts';

interface ExampleMail {
  from: [name: string, address: string];
  subject: string;
  body: string;
  hoursAgo: number;
  unread?: boolean;
  folder?: MailFolder;
  attachments?: NewAttachment[];
}

const INBOX: ExampleMail[] = [
  {
    from: ['Marta Keller', 'third@zunt.example'],
    subject: 'Contract draft for the tower lease',
    hoursAgo: 1,
    unread: true,
    body: '<p>Dear Anna,</p><p>Thank you for the quick call this morning. I have put the two open points into the draft: the term of ten years and the rent review after three.</p><p>Could you read paragraph 4 once more before Friday?</p><p>Kind regards<br>Marta</p>',
  },
  {
    from: ['ZUNT XCHG', 'listings@xchg.example'],
    subject: 'Your listing was reviewed',
    hoursAgo: 3,
    unread: true,
    body: '<p>The data sheet of BERG PLC is complete. Trading can begin on the date you choose.</p>',
  },
  {
    from: ['Jonas Weber', 'second@zunt.example'],
    subject: 'Re: Friday in Vienna',
    hoursAgo: 22,
    body: '<p>The 14:20 train suits me. I booked two seats facing forward.</p>',
  },
  {
    from: ['HOLVANT Bank', 'statements@holvant.example'],
    subject: 'Statement for November',
    hoursAgo: 49,
    body: '<p>Your statement for November is ready in the bank under Documents.</p>',
  },
  {
    from: ['Aiko Tanaka', 'new@zunt.example'],
    subject: 'Photos from the exhibition',
    hoursAgo: 74,
    body: '<p>The hall was full until the evening. The turntable with the red coupé was everybody’s favourite.</p>',
  },
  {
    from: ['Pavel Novák', 'admin@zunt.example'],
    subject: 'Invoice 2026-118',
    hoursAgo: 98,
    body: '<p>Please find the invoice for the staging work attached. It is due in 30 days.</p>',
    attachments: [
      {
        name: 'Invoice 2026-118.pdf',
        contentType: 'application/pdf',
        bytes: examplePdf({
          texts: [
            { x: 56, y: 140, text: 'Invoice 2026-118', size: 22, bold: true },
            { x: 56, y: 190, text: 'Staging work, 12 hours' },
            { x: 539, y: 190, text: '€ 1,140.00', right: true },
          ],
          rules: [170, 205],
          fields: [{ name: 'reference', x: 56, y: 260, width: 200 }],
        }),
      },
      { name: 'Notes.txt', contentType: 'text/plain', bytes: Buffer.from('Hall 3, south door.\nGrüße vom Aufbau!\n') },
    ],
  },
  {
    from: ['Elena Rossi', 'seller@zunt.example'],
    subject: 'Reference letter',
    hoursAgo: 121,
    body: '<p>Would you write two sentences about the delivery in October? It would help me a lot.</p>',
  },
];

const HOUR = 3_600_000;

export function seedMail(platform: Platform): void {
  const { database, settings } = platform;
  const addMailbox = (id: string, address: string, name: string, person: string) => {
    run(
      database,
      'insert into mailboxes (id, address, display_name, sender_address, domain) values (?, ?, ?, ?, ?)',
      id,
      address,
      name,
      address,
      address.split('@')[1]!,
    );
    run(database, 'insert into mailbox_people values (?, ?)', id, person);
  };
  for (const { id, name, email } of EXAMPLE_PEOPLE) if (id !== 'new') addMailbox(id, email, name, id);
  addMailbox('member-office', `anna.berg@${settings.memberDomain}`, 'Berg & Partner', 'member');

  const now = Date.now();
  INBOX.forEach((mail, index) => {
    const [name, address] = mail.from;
    fileMail(platform, 'member', mail.folder ?? 'inbox', {
      id: `example-${index + 1}`,
      from: { name, address },
      to: [{ name: 'Anna Berg', address: 'member@zunt.example' }],
      subject: mail.subject,
      body: { contentType: 'html', content: mail.body },
      receivedAt: new Date(now - mail.hoursAgo * HOUR).toISOString(),
      isRead: !mail.unread,
      conversationId: `example-thread-${index + 1}`,
      attachments: mail.attachments,
    });
  });
}
