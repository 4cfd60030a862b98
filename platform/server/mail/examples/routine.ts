// The mail that comes by itself, month after month: enough of it to scroll through and to search in.
import type { ExamplePerson } from './people.ts';

interface Routine {
  from: ExamplePerson;
  every: number;
  first: number;
  at: string;
  times: number;
  subject(number: number, date: Date): string;
  text(number: number, date: Date): string;
}
const month = (date: Date): string => date.toLocaleDateString('en-GB', { month: 'long', year: 'numeric' });
const pick = <Item>(items: readonly Item[], number: number): Item => items[number % items.length]!;

const STOCKS = ['BERG PLC', 'DONAU SOLAR', 'LINZ ROBOTICS', 'VIENNA GLASS', 'ALPEN WIND', 'GRAZ FOUNDRY'] as const;
const HALLS = ['the Robotics hall', 'Fashion', 'the Motor show', 'the Art auctions', 'the Legal tower', 'the Harbour'] as const;
const TOWNS = ['Salzburg', 'Graz', 'Linz', 'Innsbruck', 'Bregenz', 'München', 'Zürich'] as const;

export const ROUTINES: readonly Routine[] = [
  {
    from: 'bank',
    first: 20,
    every: 30,
    at: '06:10',
    times: 14,
    subject: (_, date) => `Statement for ${month(date)}`,
    text: (_, date) => `Your statement for ${month(date)} is ready in the bank under Documents.\n\nHOLVANT Bank`,
  },
  {
    from: 'exchange',
    first: 8,
    every: 7,
    at: '18:30',
    times: 52,
    subject: (number) => `Market letter ${240 - number}: ${pick(STOCKS, number)}`,
    text: (number) =>
      `${pick(STOCKS, number)} led the week with ${((number * 7) % 40) / 10 + 1} per cent. ${pick(STOCKS, number + 2)} and ${pick(STOCKS, number + 3)} changed little.\n\nThe full tables are on the trading screen.`,
  },
  {
    from: 'city',
    first: 10,
    every: 14,
    at: '09:00',
    times: 26,
    subject: (number) => `This fortnight in ${pick(HALLS, number)}`,
    text: (number) =>
      `New in ${pick(HALLS, number)}: ${((number * 5) % 17) + 3} shops have opened their doors. ${pick(HALLS, number + 1)} stays open until ten on Thursday.\n\nSee you in the city!`,
  },
  {
    from: 'railway',
    first: 17,
    every: 19,
    at: '07:45',
    times: 18,
    subject: (number) => `Your tickets to ${pick(TOWNS, number)}`,
    text: (number) =>
      `Your journey to ${pick(TOWNS, number)} is booked: coach ${21 + (number % 6)}, seat ${11 + number * 3}.\n\nHave a good trip!`,
  },
  {
    from: 'house',
    first: 34,
    every: 45,
    at: '10:20',
    times: 8,
    subject: (number) => pick(['Heating is read on Tuesday', 'The garden gate', 'Windows of the stairway', 'Fire drill'], number),
    text: () => 'Dear tenants,\n\nPlease leave the cellar doors free on that day. Thank you.\n\nHausverwaltung Schönfeld',
  },
];
