// Where each text and rule of a printed list stands. Lengths are units of a page 1190 wide.

/** So many rows, which are read while the paper is drawn: a long list never stands in memory as a whole. */
export interface LongRows<Row> extends AsyncIterable<Row> {
  length: number;
}
export type Rows<Row> = readonly Row[] | LongRows<Row>;

export const eachRow = <Row, Other>(rows: Rows<Row>, change: (row: Row) => Other): Rows<Other> =>
  'map' in rows
    ? rows.map(change)
    : {
        length: rows.length,
        async *[Symbol.asyncIterator]() {
          for await (const row of rows) yield change(row);
        },
      };

export interface SheetTable {
  heading?: string;
  /** Each with its share of the text's width. */
  columns: [label: string, width: number, isRight?: boolean][];
  /** In the order of the columns. */
  rows: Rows<string[]>;
  /** What a table without rows says. */
  empty?: string;
}

/** A list that can be printed and mailed. */
export interface BankSheet {
  /** The file's name without its ending. */
  file: string;
  title: string;
  /** Of the e-mail, and the title of the window that shows the paper. */
  subject: string;
  text: string;
  facts: [label: string, value: string][];
  tables: SheetTable[];
}

export interface PlacedText {
  text: string;
  /** The left end, or the right one of a text that stands at the right. */
  x: number;
  baseline: number;
  size: number;
  weight: number;
  colour: string;
  isRight?: boolean;
}
interface PlacedRule {
  x: number;
  y: number;
  width: number;
  height: number;
  colour: string;
}
export interface SheetPage {
  texts: PlacedText[];
  rules: PlacedRule[];
}

export type Measure = (text: string, size: number, weight: number) => number;

export const PAGE = { width: 1190, height: 1684, margin: 72 };
const LEFT = PAGE.margin;
const RIGHT = PAGE.width - PAGE.margin;
const WIDTH = RIGHT - LEFT;
const FIRST_LINE = 194;
const LAST_TABLE_START = PAGE.height - PAGE.margin - 140;
const LAST_ROW = PAGE.height - PAGE.margin - 56;
const INK = '#1d1d1f';
const MUTED = '#5f6368';
const NEGATIVE = '#a4161a';
const ROW_RULE = '#e4e4e4';

/** Takes characters off the end until the text fits. */
export function shortened(text: string, width: number, measure: (text: string) => number): string {
  if (measure(text) <= width) return text;
  const characters = [...text];
  const upTo = (count: number): string => `${characters.slice(0, count).join('')}…`;
  let fits = 0;
  let tooMany = characters.length;
  while (tooMany - fits > 1) {
    const middle = (fits + tooMany) >> 1;
    if (measure(upTo(middle)) <= width) fits = middle;
    else tooMany = middle;
  }
  return upTo(fits);
}

export interface Printed {
  building: { number: string; name: string };
  /** Date and time of printing, as the reader writes them. */
  time: string;
}

const rule = (y: number, height: number, colour: string): PlacedRule => ({ x: LEFT, y, width: WIDTH, height, colour });

/** What stands at the head of every page. */
export function letterhead({ building }: Printed): SheetPage {
  const place = `${building.number} · ${building.name}`.toUpperCase();
  return {
    texts: [
      { text: 'HOLVANT BANKING', x: RIGHT, baseline: 92, size: 30, weight: 300, colour: INK, isRight: true },
      { text: place, x: RIGHT, baseline: 118, size: 13, weight: 600, colour: MUTED, isRight: true },
    ],
    rules: [rule(148, 2, INK)],
  };
}

/** What stands at the foot of a page, once it is known how many there are. */
export function pageFoot({ building, time }: Printed, page: number, count: number): PlacedText[] {
  const foot = { baseline: PAGE.height - PAGE.margin + 28, size: 11, weight: 400, colour: MUTED };
  return [
    { ...foot, text: `HOLVANT Bank · ${building.number} ${building.name} · ${time}`, x: LEFT },
    { ...foot, text: `Page ${page} of ${count}`, x: RIGHT, isRight: true },
  ];
}

/** Lays a sheet out on as many pages as it needs, between their head and foot. */
export async function* layoutSheet({ title, facts, tables }: BankSheet, measure: Measure): AsyncGenerator<SheetPage> {
  let page: SheetPage = { texts: [], rules: [] };
  let line = FIRST_LINE;

  const write = (text: string, at: Omit<PlacedText, 'text' | 'baseline' | 'colour'> & { baseline?: number; colour?: string }): void =>
    void page.texts.push({ text, baseline: line, colour: INK, ...at });
  const fitting = (text: string, width: number, size: number, weight: number): string =>
    shortened(text, width, (part) => measure(part, size, weight));
  const turnPage = (): SheetPage => {
    const full = page;
    page = { texts: [], rules: [] };
    line = FIRST_LINE;
    return full;
  };

  write(title, { x: LEFT, size: 26, weight: 650 });
  line += 38;
  facts.forEach(([label, value], index) => {
    const x = LEFT + (index % 2) * (WIDTH / 2);
    const baseline = line + Math.floor(index / 2) * 48;
    write(label.toUpperCase(), { x, baseline, size: 11, weight: 600, colour: MUTED });
    write(fitting(value, WIDTH / 2 - 24, 16, 400), { x, baseline: baseline + 22, size: 16, weight: 400 });
  });
  line += Math.ceil(facts.length / 2) * 48 + 16;

  for (const { heading, columns, rows, empty = 'No bookings yet.' } of tables) {
    const writeRow = (values: readonly string[], size: number, weight: number, colour?: string): void => {
      let start = LEFT;
      columns.forEach(([, share, isRight], index) => {
        const width = share * WIDTH;
        const text = fitting(values[index] ?? '', width - 12, size, weight);
        const x = isRight ? start + width - 6 : start + 6;
        write(text, { x, size, weight, isRight, colour: colour ?? (isRight && text.startsWith('-') ? NEGATIVE : INK) });
        start += width;
      });
    };
    const writeHead = (): void => {
      const labels = columns.map(([label]) => label.toUpperCase());
      writeRow(labels, 11, 700, MUTED);
      page.rules.push(rule(line + 9, 1.5, INK));
      line += 32;
    };

    if (line > LAST_TABLE_START) yield turnPage();
    if (heading) {
      write(heading, { x: LEFT, size: 18, weight: 650 });
      line += 30;
    }
    writeHead();
    if (!rows.length) {
      write(empty, { x: LEFT + 6, size: 13, weight: 400, colour: MUTED });
      line += 30;
    }
    for await (const row of rows) {
      if (line > LAST_ROW) {
        yield turnPage();
        writeHead();
      }
      writeRow(row, 13, 400);
      page.rules.push(rule(line + 10, 1, ROW_RULE));
      line += 29;
    }
    line += 28;
  }
  yield page;
}
