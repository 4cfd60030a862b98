// The talks of the example members. The first member of a chat is the one whom a first visitor is.
import { film, packed, paper, photo, recording } from '../mail/examples/files.ts';
import type { NewAttachment } from '../mail/store.ts';
import type { Contents } from './store.ts';

export interface ExampleMessage extends Omit<Contents, 'call' | 'sealed'> {
  from: string;
  /** How many minutes ago. */
  ago: number;
  text?: string;
  files?(): NewAttachment[];
  /** The message of this chat that it answers, counted from 0. */
  answers?: number;
  reactions?: Record<string, string>;
  edited?: boolean;
  call?: { audio: boolean; answered: boolean };
  isSealed?: boolean;
}
interface ExampleChat {
  group?: { id: string; name: string };
  members: readonly string[];
  /** How many of the last messages wait for the first member. */
  unread?: number;
  readByAll?: boolean;
  messages: readonly ExampleMessage[];
}

export const LINES = [
  'Are you taking the early train on Friday?',
  'Yes, the 14:20. I booked two seats facing forward.',
  'Perfect. See you at the platform then.',
  'The render is up. The light over the atrium is much better.',
  'I saw it. Marta likes the second one.',
  'Then we take the second one.',
];
const DAY = 24 * 60;

export const CHATS: readonly ExampleChat[] = [
  {
    members: ['member', 'second'],
    messages: [
      { from: 'second', ago: 2 * DAY + 40, text: LINES[0] },
      { from: 'member', ago: 2 * DAY + 33, text: LINES[1] },
      { from: 'second', ago: 2 * DAY + 31, text: LINES[2], reactions: { member: '👍' } },
      {
        from: 'member',
        ago: DAY + 95,
        text: 'The plans of the fourteenth floor, as we discussed.',
        files: () => [
          paper('Fourteenth floor.pdf', 'Fourteenth floor', ['Desks to the east side.', 'The meeting room stays where it is.']),
        ],
      },
      { from: 'second', ago: DAY + 88, text: 'Thank you. And how the table turns:', files: () => [film()] },
      { from: 'member', ago: 92, text: 'Could you photograph the view from the fourteenth floor?' },
      {
        from: 'second',
        ago: 70,
        files: () => [photo('tower-site', 'North.jpg'), photo('vienna-dusk', 'East.jpg'), photo('hall-evening', 'South.jpg')],
      },
      { from: 'second', ago: 69, text: 'North, east and south. The light is best before eleven.', answers: 5, reactions: { member: '❤️' } },
      { from: 'member', ago: 65, text: 'Then the desks go to the east side.', edited: true },
      { from: 'second', ago: 62, files: () => [recording('Voice message.wav')] },
      { from: 'member', ago: 58, files: () => [packed('Floor plans, fourteenth floor.gz', 'Floor plans')] },
      { from: 'second', ago: 45, call: { audio: true, answered: false } },
      {
        from: 'second',
        ago: 44,
        contact: {
          name: 'Heinrich Großmann',
          jobTitle: 'Site manager',
          organization: 'Großmann Bau',
          phones: [{ value: '+43 660 1234567' }],
          emails: [{ value: 'grossmann@grossmann-bau.example' }],
          city: 'Linz',
          country: 'Austria',
        },
      },
      { from: 'second', ago: 44, text: 'The code of the gate is 4711, then the bell.', isSealed: true },
      { from: 'second', ago: 43, text: 'He has the keys. Call him before nine.' },
    ],
  },
  {
    group: { id: 'tower', name: 'Tower project' },
    members: ['member', 'second', 'third', 'admin'],
    unread: 3,
    messages: [
      { from: 'third', ago: DAY + 300, text: 'Good morning everybody. The second draft of the atrium is in the folder.' },
      {
        from: 'member',
        ago: DAY + 290,
        text: 'I like the stairs now. Who tells the city?',
        reactions: { third: '👍', second: '👍', admin: '❤️' },
      },
      { from: 'admin', ago: DAY + 280, text: 'I do, on Monday.' },
      { from: 'second', ago: 75, text: 'The lift company asks for the shaft’s exact width.' },
      { from: 'admin', ago: 72, text: '2,140 mm, measured twice.', answers: 3 },
      { from: 'third', ago: 66, text: 'The third draft is in the folder' },
    ],
  },
  {
    members: ['member', 'third'],
    readByAll: false,
    messages: [
      { from: 'member', ago: 130, text: 'The contract is with you. Paragraph 4 is new.' },
      { from: 'third', ago: 94, text: 'Thank you! I will read paragraph 4 once more before Friday.' },
      { from: 'member', ago: 93, text: 'Take your time.' },
    ],
  },
  {
    members: ['member', 'seller'],
    unread: 1,
    messages: [
      {
        from: 'seller',
        ago: 3 * DAY + 90,
        text: 'The lake, for whoever wants it behind their chat: {site}/shared/attachments/mountain-lake',
      },
      { from: 'seller', ago: 3 * DAY + 10, text: 'The chairs came in. Shall I keep two for you?' },
      { from: 'member', ago: 3 * DAY, text: 'Yes please, the dark ones.' },
      { from: 'seller', ago: 136, call: { audio: false, answered: false } },
    ],
  },
  {
    members: ['member', 'admin'],
    messages: [
      { from: 'member', ago: 9 * DAY, text: 'Is invoice 2026-118 settled?' },
      { from: 'admin', ago: 9 * DAY - 30, text: 'Invoice 2026-118 is paid.' },
    ],
  },
  {
    members: ['second', 'third'],
    messages: [{ from: 'third', ago: 5 * DAY, text: 'Lunch at the canal house?' }],
  },
];
