// The example members' mailboxes and the life in them.
import type { MailFolder } from '#mail/rules/folders.ts';
import { inOneStep } from '../base/data/database.ts';
import type { Platform } from '../base/platform.ts';
import { EXAMPLE_PEOPLE } from '../identity/identity.ts';
import { LETTERS, type Letter, SPAM } from './examples/letters.ts';
import { newsletter } from './examples/newsletter.ts';
import { type ExamplePerson, PEOPLE } from './examples/people.ts';
import { ROUTINES } from './examples/routine.ts';
import { addMailbox } from './mailboxes.ts';
import { fileMail, type MailPerson, type NewMail } from './store.ts';

const OFFICE = 'member-office';
const MAILBOXES: Partial<Record<ExamplePerson, string>> = {
  anna: 'member',
  jonas: 'second',
  marta: 'third',
  pavel: 'admin',
  elena: 'seller',
};

export function seedMail(platform: Platform): void {
  for (const { id, name, email } of EXAMPLE_PEOPLE) if (id !== 'new') addMailbox(platform, { id, address: email, name, owner: id });
  addMailbox(platform, { id: OFFICE, address: officeAddress(platform), name: 'Berg & Partner', owner: 'member' });
  // Read by two, so that the administrator has somebody to share documents with.
  const readers = ['admin', 'seller'];
  addMailbox(platform, { id: 'studio', address: 'studio@zunt.example', name: 'Tower studio', owner: '', readers, isTeam: true });

  for (const [index, letter] of LETTERS.entries()) fileLetter(platform, letter, `example-${letter.thread ?? index}`);
  fileRoutine(platform);
  fileMail(platform, 'member', 'inbox', {
    from: PEOPLE.store,
    to: [PEOPLE.anna],
    subject: newsletter.subject,
    body: { contentType: 'html', content: newsletter.html },
    receivedAt: moment('2d 07:00'),
    attachments: newsletter.attachments(),
  });
  for (const [index, [name, address, subject, text]] of SPAM.entries()) {
    const mailbox = index % 3 === 2 ? OFFICE : 'member';
    fileMail(platform, mailbox, 'spam', note({ name, address }, PEOPLE.anna, subject, text, `${index + 1}d 03:${17 + index}`));
  }
  fileUnfinished(platform);
}

const officeAddress = ({ settings }: Platform): string => `anna.berg@${settings.memberDomain}`;

/** One letter lies in the sender's Sent and in the mailbox of everybody here who got it. */
function fileLetter(platform: Platform, letter: Letter, conversationId: string): void {
  const { from, to, cc = [], office = false, subject, text, unread, important, filed = 'inbox', attachments } = letter;
  const person = (who: ExamplePerson): MailPerson =>
    office && who === 'anna' ? { name: PEOPLE.anna.name, address: officeAddress(platform) } : PEOPLE[who];
  const mail: NewMail = {
    from: person(from),
    to: to.map(person),
    cc: cc.map(person),
    subject,
    body: text.startsWith('<') ? { contentType: 'html', content: text } : asHtml(text),
    receivedAt: moment(letter.ago),
    conversationId,
    importance: important ? 'high' : 'normal',
    attachments: attachments?.(),
  };
  const file = (who: ExamplePerson, folder: MailFolder, isRead: boolean): void => {
    const mailbox = office && who === 'anna' ? OFFICE : MAILBOXES[who];
    if (mailbox) fileMail(platform, mailbox, folder, { ...mail, isRead });
  };
  file(from, 'sent', true);
  for (const who of [...to, ...cc]) file(who, filed, !unread);
}

function fileRoutine(platform: Platform): void {
  for (const { from, first, every, at, times, subject, text } of ROUTINES) {
    for (let number = 0; number < times; number++) {
      const receivedAt = moment(`${first + number * every}d ${at}`);
      const date = new Date(receivedAt);
      const mail = note(PEOPLE[from], PEOPLE.anna, subject(number, date), text(number, date), `${first + number * every}d ${at}`);
      fileMail(platform, 'member', number > 30 ? 'archive' : 'inbox', mail);
    }
  }
}

/** What was begun, what waits, and what was thrown away. */
function fileUnfinished(platform: Platform): void {
  const { anna, elena, jonas, claire, store } = PEOPLE;
  const drafted = 'Elena delivered every piece on the day she had promised, and the one that was scratched she exchanged before I had';
  fileMail(platform, 'member', 'drafts', note(anna, elena, 'Re: Reference letter', drafted, '4d 21:10'));
  fileMail(platform, 'member', 'drafts', {
    ...note(anna, jonas, 'Ideas for the spring', 'A walk along the whole canal', '9d 22:04'),
    to: [],
  });
  fileMail(platform, 'member', 'outbox', note(anna, claire, 'Guest list for the 12th', 'Jonas and Sophie come with me. Thank you!', '20m'));
  fileMail(platform, 'member', 'trash', note(store, anna, 'Last days of our autumn sale', 'Everything must find a home.', '15d 07:00'));
  fileMail(platform, 'member', 'trash', note(jonas, anna, 'Re: Lunch?', 'Too late, I have eaten. Tomorrow?', '11d 13:20'));
  fileMail(platform, OFFICE, 'trash', note(PEOPLE.house, anna, 'Parking spaces', 'Two spaces are free from May.', '30d 09:45'));
  // Mail programs of old sometimes left the date out.
  fileMail(platform, 'member', 'archive', {
    ...note(PEOPLE.heinrich, anna, 'Grundriss (alt)', 'Der Plan von damals.', '1d 00:00'),
    receivedAt: '',
  });
}

const note = (from: MailPerson, to: MailPerson, subject: string, text: string, ago: string): NewMail => ({
  from,
  to: [to],
  subject,
  body: asHtml(text),
  receivedAt: moment(ago),
  isRead: true,
});

const escapeText = (text: string): string => text.replaceAll('&', '&amp;').replaceAll('<', '&lt;');
const asHtml = (text: string): NewMail['body'] => ({
  contentType: 'html',
  content: text
    .split('\n\n')
    .map((paragraph) => `<p>${escapeText(paragraph).replaceAll('\n', '<br>')}</p>`)
    .join(''),
});

const MINUTE = 60_000;
/** `40m` or `5h` ago, or `3d 14:20`: that time of day three days ago. */
function moment(ago: string): string {
  const [, count, unit, hour, minute] = /^(\d+)([mhd])(?: (\d+):(\d+))?$/.exec(ago)!;
  const date = new Date(Date.now() - Number(count) * MINUTE * { m: 1, h: 60, d: 1440 }[unit as 'm' | 'h' | 'd']);
  if (unit === 'd') date.setHours(Number(hour), Number(minute), 0, 0);
  return date.toISOString();
}

/** Fills the first member's inbox, to see how the client bears it. */
export function seedManyMails(platform: Platform, count: number): void {
  const senders = Object.values(PEOPLE).filter(({ address }) => address !== PEOPLE.anna.address);
  const things = ['the third hall', 'Tower 02', 'the winter table', 'die Übergabe', 'the visitor counts', 'le devis', 'the canal house'];
  const openings = ['About', 'Question on', 'News from', 'Photos of', 'Re: Minutes,', 'Reminder:', 'Offer for'];
  inOneStep(platform.database, () => {
    for (let number = 0; number < count; number++) {
      const from = senders[(number * 7) % senders.length]!;
      const thing = things[(number * 3) % things.length]!;
      const subject = `${openings[(number * 5) % openings.length]} ${thing} (${count - number})`;
      const text = `Hello Anna,\n\nThis is letter ${count - number} about ${thing}. Could you look at it when you have a minute?\n\n${from.name}`;
      fileMail(platform, 'member', 'inbox', {
        ...note(from, PEOPLE.anna, subject, text, `${200 + number * 97}m`),
        isRead: number % 9 !== 0,
        conversationId: `many-${number % 4 === 0 ? Math.floor(number / 12) : `x${number}`}`,
      });
    }
  });
}
