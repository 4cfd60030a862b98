// What the press has printed lately, for a first visitor.
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { PressArticle } from '#press/rules/articles.ts';
import { inOneStep, run } from '../base/data/database.ts';
import { keepBytes } from '../base/files/kept-files.ts';
import type { Platform } from '../base/platform.ts';
import { printArticle } from './articles.ts';

const OTHER_ROOMS = join(import.meta.dirname, '..');
const PICTURES: Record<string, { file: string; type: string }> = {
  'harbour-at-dusk.jpg': { file: 'mail/examples/pictures/vienna-dusk.jpg', type: 'image/jpeg' },
  'motor-hall.jpg': { file: 'mail/examples/pictures/hall-evening.jpg', type: 'image/jpeg' },
  'reading-room.jpg': { file: 'mail/examples/pictures/reading-room.jpg', type: 'image/jpeg' },
  'north-lake.jpg': { file: 'mail/examples/pictures/mountain-lake.jpg', type: 'image/jpeg' },
  'tower-site.jpg': { file: 'mail/examples/pictures/tower-site.jpg', type: 'image/jpeg' },
  'stoneware.webp': { file: 'shops/examples/stoneware-on-the-sill.webp', type: 'image/webp' },
  'workshop.webp': { file: 'shops/examples/workshop-shelf.webp', type: 'image/webp' },
};
const media = (name: keyof typeof PICTURES): string => `/press/media/${name}`;

type Example = Omit<PressArticle, 'publishedAt'> & {
  daysAgo: number;
  /** Written, but not published yet. */
  isWaiting?: true;
};

const EXAMPLES: readonly Example[] = [
  {
    slug: 'a-kiln-for-the-whole-street',
    category: 'makers',
    headline: 'A kiln for the whole street',
    dek: 'Six workshops in the makers’ quarter share one fire. The winter collection comes out of it on Friday.',
    image: media('stoneware.webp'),
    imageCaption: 'Fresh from the fire: stoneware on the sill of the shared workshop.',
    bodyHtml:
      '<p>The kiln stands where the old bakery had its oven, and it is lit once a week. Whoever has something to fire brings it on Thursday, finds a shelf and writes a name in the book beside the door.</p>' +
      '<p><img class="pw-img-right" src="/press/media/workshop.webp" alt="Vases, cups and jugs on a workshop shelf">“Alone, none of us could keep it warm,” says the potter who had the idea. “Together we fire every week, and we burn a third less wood than before.”</p>' +
      '<p>The six share more than the heat. Glazes are tried on the same test tiles, and what fails hangs on a wall for everybody to learn from. Two of the winter’s colours, a dusk blue and a deep burgundy, began as somebody else’s mistake.</p>' +
      '<h2>What comes out on Friday</h2><p>Moon jars, jugs and a soup bowl that holds exactly half a litre. All of it can be seen in the shops of the quarter from noon.</p>' +
      '<blockquote>A pot that came out of a shared fire belongs a little to all of us.</blockquote>',
    daysAgo: 1,
  },
  {
    slug: 'the-harbour-stays-open-late',
    category: 'city',
    headline: 'The harbour stays open late',
    dek: 'From this week the halls along the water close at eleven. The evening ferry waits for the last visitor.',
    image: media('harbour-at-dusk.jpg'),
    imageCaption: 'The skyline from the evening ferry.',
    bodyHtml:
      '<p>For years the lights along the water went out at seven. Now the halls, the reading room and most of the shops stay open until eleven, four evenings a week.</p>' +
      '<p>The city asked its visitors first: two out of three said that they come home from work just as everything closes.</p>',
    daysAgo: 3,
  },
  {
    slug: 'a-tower-that-prints-itself',
    category: 'city',
    headline: 'A tower that prints itself',
    dek: 'The eleventh tower lays its own walls, one storey a week. Its first offices open in spring.',
    image: media('tower-site.jpg'),
    imageCaption: '',
    bodyHtml:
      '<p>The printer climbs with the building. At night it lays the next wall in threads as thick as a finger, and in the morning the people who built it look over what it did.</p>' +
      '<p>Ninety small companies have asked for a room. Forty rooms are ready in spring, the others follow floor by floor.</p>',
    daysAgo: 6,
  },
  {
    slug: 'how-to-read-a-bond',
    category: 'markets',
    headline: 'How to read a bond in five minutes',
    dek: 'Coupon, maturity, yield: what the three figures say, and what they leave out.',
    image: '',
    imageCaption: '',
    bodyHtml:
      '<p>A bond is a loan with a timetable. The <strong>coupon</strong> is what it pays each year, the <strong>maturity</strong> is the day on which the loan comes back, and the <strong>yield</strong> is what both are worth at today’s price.</p>' +
      '<p>If you pay less than the face value, the yield is higher than the coupon; if you pay more, it is lower. None of the three says how likely it is that the money comes back. For that, read who owes it.</p>',
    daysAgo: 9,
  },
  {
    slug: 'the-quiet-room',
    category: 'work',
    headline: 'The quiet room',
    dek: 'An office gave up its largest meeting room, and got its mornings back.',
    image: media('reading-room.jpg'),
    imageCaption: 'No telephone, no screen on the wall.',
    bodyHtml:
      '<p>There is a table, a window and a shelf of books. Whoever goes in does not speak, and whoever looks for somebody leaves a note at the door.</p>' +
      '<p>After three months the company counted: half as many meetings, and none of them missed.</p>',
    daysAgo: 13,
  },
  {
    slug: 'the-motor-show-turns-its-lights-on',
    category: 'city',
    headline: 'The motor show turns its lights on',
    dek: 'One car, one stage and eight hundred people on the first evening.',
    image: media('motor-hall.jpg'),
    imageCaption: '',
    bodyHtml: '<p>The hall was dark until eight. Then eight lights came on at once, and for a moment nobody took a picture.</p>',
    daysAgo: 18,
  },
  {
    slug: 'a-jetty-at-the-north-lake',
    category: 'city',
    headline: 'A jetty at the north lake',
    dek: 'Forty metres of larch, built in a weekend by the people who swim there.',
    image: media('north-lake.jpg'),
    imageCaption: 'The jetty on its first morning.',
    bodyHtml:
      '<p>The wood came on Saturday at seven. On Sunday evening the first swimmer jumped from the end of it, in her working clothes.</p>',
    daysAgo: 24,
  },
  {
    slug: 'winter-market-opens',
    category: 'makers',
    headline: 'The winter market opens',
    dek: 'Forty stalls, two fires and a choir that nobody invited.',
    image: '',
    imageCaption: '',
    bodyHtml:
      '<p>The market stands on the harbour square until the new year. Every stall belongs to somebody who made what lies on it.</p>',
    daysAgo: 0,
    isWaiting: true,
  },
];

const DAY = 24 * 3600_000;

export function seedPress({ database, settings }: Platform): void {
  const today = new Date().setUTCHours(8, 0, 0, 0);
  const pictures = Object.entries(PICTURES).map(([name, { file, type }]) => ({
    name,
    type,
    digest: keepBytes(settings, 'press-pictures', readFileSync(join(OTHER_ROOMS, file))),
  }));
  inOneStep(database, () => {
    for (const { name, type, digest } of pictures) run(database, 'insert into press_pictures values (?, ?, ?)', name, type, digest);
    for (const { daysAgo, isWaiting, ...article } of EXAMPLES)
      printArticle(database, { ...article, publishedAt: new Date(today - daysAgo * DAY).toISOString() }, !isWaiting);
  });
}
