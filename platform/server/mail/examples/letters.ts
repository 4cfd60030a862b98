// What the example members write to each other and hear from outside.
import type { MailFolder } from '#mail/rules/folders.ts';
import type { NewAttachment } from '../store.ts';
import { film, inText, invoice, packed, paper, photo, recording, textFile } from './files.ts';
import type { ExamplePerson } from './people.ts';

export interface Letter {
  /** How long ago: `40m`, `5h`, or days and the time of day as `3d 14:20`. */
  ago: string;
  from: ExamplePerson;
  to: readonly ExamplePerson[];
  cc?: readonly ExamplePerson[];
  /** Anna's second mailbox takes part in her place. */
  office?: boolean;
  subject: string;
  /** Paragraphs, or a whole document when it begins with a tag. */
  text: string;
  /** Letters with the same word are one conversation. */
  thread?: string;
  /** Still unread by those who got it. */
  unread?: boolean;
  important?: boolean;
  /** Where those who got it filed it. */
  filed?: MailFolder;
  attachments?: () => NewAttachment[];
}

export const LETTERS: readonly Letter[] = [
  {
    ago: '38m',
    from: 'marta',
    to: ['anna'],
    cc: ['friederike'],
    subject: 'Contract draft for the tower lease',
    thread: 'lease',
    unread: true,
    important: true,
    text: `Dear Anna,

Thank you for the quick call this morning. I have put the two open points into the draft: the term of ten years, and the rent review after three.

Could you read paragraph 4 once more before Friday? Dr. Hohenwarter-Lindenmayer would like to see both signatures by the end of the month.

Kind regards
Marta`,
    attachments: () => [
      paper('Tower lease, third draft.pdf', 'Lease of the 14th floor', [
        'between Schönfeld Immobilien and Berg & Partner',
        '',
        '1. The premises are the 14th floor of Tower 02, with 412 square metres.',
        '2. The lease begins on the first of March and runs for ten years.',
        '3. The rent follows the index and is reviewed after three years.',
        '4. The tenant may sublet up to a third of the floor.',
      ]),
    ],
  },
  {
    ago: '3h',
    from: 'exchange',
    to: ['anna'],
    subject: 'Your listing was reviewed',
    unread: true,
    text: `Dear Ms Berg,

The data sheet of BERG PLC is complete. Trading can begin on the date you choose in the register.

Your listing team at ZUNT XCHG`,
  },
  {
    ago: '5h',
    from: 'anna',
    to: ['marta'],
    cc: ['friederike'],
    subject: 'Re: Contract draft for the tower lease',
    thread: 'lease',
    text: `Dear Marta,

The second draft reads well. Two things before I can sign: ten years instead of twelve, and a review of the rent after three.

I am free at nine tomorrow if a call is quicker.

Anna`,
  },
  {
    ago: '1d 10:05',
    from: 'marta',
    to: ['anna'],
    cc: ['friederike'],
    subject: 'Contract draft for the tower lease',
    thread: 'lease',
    text: `Dear Anna,

Here is the second draft. The house administration accepted the terrace, so paragraph 2 is new.

Marta`,
    attachments: () => [
      paper('Tower lease, second draft.pdf', 'Lease of the 14th floor', ['Second draft', '', 'The lease runs for twelve years.']),
    ],
  },
  {
    ago: '1d 17:42',
    from: 'jonas',
    to: ['anna'],
    subject: 'Re: Friday in Vienna',
    thread: 'vienna',
    text: `The 14:20 train suits me. I booked two seats facing forward, and a table at eight near the canal.

I recorded the tune from the station for you. Do you recognise it?

Jonas`,
    attachments: () => [photo('vienna-dusk', 'The view from the bridge.jpg'), recording('Station tune.wav')],
  },
  {
    ago: '1d 16:10',
    from: 'anna',
    to: ['jonas'],
    subject: 'Friday in Vienna',
    thread: 'vienna',
    text: `Jonas, are you taking the early train on Friday or the one at 14:20? I could join you for the second.

Anna`,
  },
  {
    ago: '2d 08:15',
    from: 'aiko',
    to: ['anna', 'elena'],
    subject: 'Photos from the exhibition',
    thread: 'exhibition',
    text: `Hello you two,

The hall was full until the evening. The turntable with the red coupé was everybody’s favourite; I filmed one turn.

Take whatever you need for the newsletter.

Aiko`,
    attachments: () => [photo('hall-evening', 'IMG_2041.jpg'), photo('red-coupe', 'IMG_2044.jpg'), film()],
  },
  {
    ago: '2d 11:30',
    from: 'elena',
    to: ['aiko', 'anna'],
    subject: 'Re: Photos from the exhibition',
    thread: 'exhibition',
    text: `<p>These are wonderful, Aiko! I would open the newsletter with this one:</p><p><img src="cid:red-coupe@zunt.example" alt="The red coupé on its turntable" width="480"></p><p>Anna, may I use your sentence about the light?</p><p>Elena</p>`,
    attachments: () => [inText('red-coupe')],
  },
  {
    ago: '3d 09:00',
    from: 'pavel',
    to: ['anna'],
    subject: 'Invoice 2026-118',
    text: `Dear Anna,

Please find the invoice for the staging work attached. It is due in 30 days.

The notes say which cables stay in the hall.

Pavel`,
    attachments: () => [
      invoice('2026-118', 'Berg & Partner, Anna Berg', [
        ['Staging, 12 hours', 1140],
        ['Turntable, hire for three days', 860],
        ['Transport from Linz', 214.5],
      ]),
      textFile('Notes.txt', 'Hall 3, south door.\nThe grey cables stay, the red ones go back.\nGrüße vom Aufbau!\n'),
    ],
  },
  {
    ago: '3d 15:25',
    from: 'heinrich',
    to: ['anna'],
    office: true,
    subject: 'Baustellenfotos Turm 02',
    unread: true,
    text: `Sehr geehrte Frau Berg,

anbei das Foto von heute früh. Die Fassade ist bis zum 14. Stock geschlossen; die Übergabe der Schlüssel bleibt beim 1. März.

Bitte füllen Sie das Formular für die Schlüsselübergabe aus und schicken Sie es zurück.

Mit freundlichen Grüßen
Heinrich Großmann`,
    attachments: () => [
      photo('tower-site', 'Turm 02, Südseite.jpg'),
      paper('Schlüsselübergabe.pdf', 'Schlüsselübergabe', ['Bitte in Druckschrift ausfüllen.'], ['Name', 'Firma', 'Anzahl der Schlüssel']),
    ],
  },
  {
    ago: '4d 12:12',
    from: 'etienne',
    to: ['anna'],
    office: true,
    subject: 'Devis pour la table de conférence',
    text: `Chère Anna,

Voici le devis pour la table en noyer. Le plateau fait 4,20 m; nous pouvons livrer en février si vous confirmez avant Noël.

Both scans have the same name, sorry: the first is the offer, the second the drawing.

Bien à vous
Étienne`,
    attachments: () => [
      invoice('D-77', 'Berg & Partner', [
        ['Table en noyer, 4,20 m', 6800],
        ['Livraison', 240],
      ]),
      paper('Scan.pdf', 'Devis', ['Table de conférence, noyer massif', 'Douze places']),
      paper('Scan.pdf', 'Plan', ['420 x 130 x 74 cm', 'Passage de câbles au milieu']),
    ],
  },
  {
    ago: '4d 18:40',
    from: 'sophie',
    to: ['anna'],
    subject: 'Sunday at the lake?',
    thread: 'lake',
    text: `Look how clear it was today! The boat is out of the water, but the jetty is ours. Soup at one?

Sophie`,
    attachments: () => [photo('mountain-lake', 'Lake this morning.jpg')],
  },
  {
    ago: '4d 20:02',
    from: 'anna',
    to: ['sophie'],
    subject: 'Re: Sunday at the lake?',
    thread: 'lake',
    text: 'Soup at one. I bring the bread and Jonas.',
  },
  {
    ago: '5d 10:30',
    from: 'elena',
    to: ['anna'],
    subject: 'Reference letter',
    text: `Dear Anna,

Would you write two sentences about the delivery in October? It would help me a lot with the new hall.

Elena`,
  },
  {
    ago: '5d 16:48',
    from: 'claire',
    to: ['anna'],
    cc: ['etienne'],
    office: true,
    subject: 'Vernissage on the 12th',
    unread: true,
    text: `Dear Anna,

The reading room is ready and the light is as you wanted it. We open on the 12th at seven, with a short word from Étienne.

May I put you and two guests on the list?

Claire Fontaine`,
    attachments: () => [photo('reading-room', 'Salle de lecture.jpg')],
  },
  {
    ago: '6d 09:20',
    from: 'jonas',
    to: ['anna', 'marta', 'pavel'],
    subject: 'Minutes of the Monday meeting',
    thread: 'minutes',
    text: `Hello everybody,

1. The tower: Marta sends the third draft this week.
2. The motor show: Pavel needs the final list of cars by Thursday.
3. The office in Graz closes between Christmas and the sixth.

The visitor counts are attached, packed.

Jonas`,
    attachments: () => [packed('Visitors.csv.gz', 'hour,visitors\n10,214\n11,380\n12,455\n13,402\n14,518\n')],
  },
  {
    ago: '6d 11:05',
    from: 'pavel',
    to: ['jonas', 'anna', 'marta'],
    subject: 'Re: Minutes of the Monday meeting',
    thread: 'minutes',
    text: 'The list is complete, and the coupé stays. Thursday is fine.',
  },
  {
    ago: '7d 14:00',
    from: 'friederike',
    to: ['anna'],
    cc: ['marta'],
    subject: 'Vollmacht für die Eintragung der Tochtergesellschaft in Niederösterreich und Fristen zum Jahresende',
    text: `Sehr geehrte Frau Berg,

für die Eintragung brauche ich die unterschriebene Vollmacht im Original. Die Frist endet am 31.; ein Scan genügt vorab.

Mit besten Grüßen
Friederike Hohenwarter-Lindenmayer`,
    attachments: () => [
      paper('Vollmacht.pdf', 'Vollmacht', ['Hiermit bevollmächtige ich die Kanzlei Lindenmayer.'], ['Name', 'Ort und Datum']),
    ],
  },
  {
    ago: '8d 08:30',
    from: 'house',
    to: ['anna'],
    filed: 'archive',
    subject: 'Lift maintenance on Thursday',
    text: `Dear tenants,

The lift in stairway B stands still on Thursday between 9:00 and 12:00. Stairway A stays open.

Hausverwaltung Schönfeld`,
  },
  {
    ago: '9d 19:15',
    from: 'railway',
    to: ['anna'],
    filed: 'archive',
    subject: 'Your tickets to Salzburg',
    text: `Your journey: Wien 08:28 to Salzburg 10:52, coach 24, seats 61 and 62.

Have a good trip!`,
    attachments: () => [paper('Ticket DB-20418.pdf', 'Wien - Salzburg', ['08:28, coach 24, seats 61 and 62', 'Two adults, second class'])],
  },
  {
    ago: '12d 13:33',
    from: 'anna',
    to: ['claire', 'etienne'],
    office: true,
    subject: 'The reading room',
    text: `Dear both,

Could the shelves stop a hand’s width below the window? The afternoon light is the best thing about the room.

Anna`,
  },
];

/** Nobody asked for these. */
export const SPAM: readonly [name: string, address: string, subject: string, text: string][] = [
  [
    'Prize Office',
    'winner@luckydraw.example',
    'You have been selected!!!',
    'Claim your prize within 24 hours. Only a small fee is needed.',
  ],
  ['H0LVANT Bank', 'security@holvant-check.example', 'Your account is limited', 'Confirm your password now to keep your account.'],
  ['Dr. Slim', 'offer@slimfast7.example', 'Lose 12 kilos by Sunday', 'Doctors are amazed by this one tea.'],
  ['Parcel Service', 'track@parcel-fee.example', 'Your parcel is waiting', 'A customs fee of 1.99 is open. Pay here to get your parcel.'],
  ['Crypto Friend', 'moon@tokens.example', 'Double your coins today', 'Send one coin and get two back. Really.'],
];
