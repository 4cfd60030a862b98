// A small web of invented pages, so that the search finds something where no search service is connected. Marked as an example wherever it shows.
import type { AiSearchPage } from '#search/rules/records.ts';

const page = (url: string, headline: string, ...paragraphs: string[]): AiSearchPage => ({ url, headline, paragraphs });

export const EXAMPLE_WEB: readonly AiSearchPage[] = [
  page(
    'https://www.rail.example/vienna-graz',
    'Trains from Vienna to Graz',
    'Trains run every hour and take two hours and thirty-five minutes over the Semmering.',
    'Seats can be booked up to three months ahead. The first train leaves at 5:58, the last at 21:58.',
  ),
  page(
    'https://www.weather.example/vienna',
    'Weather in Vienna',
    'Cold and dry until the weekend, with frost at night and up to four degrees in the afternoon.',
    'Snow is expected above six hundred metres from Sunday on.',
  ),
  page(
    'https://law.example/office-lease',
    'What belongs in a lease for an office',
    'Name the rooms by their plan, the term and how it ends, and who pays for heating, lifts and repairs.',
    'A rent that follows an index needs its base month written down. Handover records with photographs settle most disputes before they begin.',
  ),
  page(
    'https://news.example/city-skyline',
    'The city builds upwards again',
    'Three towers have been approved this year. Their ground floors stay open to everybody, with shops, schools and a market hall.',
    'The first tenants are to move in next autumn.',
  ),
  page(
    'https://bank.example/bonds-explained',
    'Bonds, explained in five minutes',
    'A bond is a loan that is cut into equal pieces. Whoever holds a piece is paid interest on fixed days and gets the sum back at the end.',
    'When interest rates rise, bonds already issued become cheaper, since new ones pay more.',
  ),
  page(
    'https://travel.example/winter-in-the-alps',
    'Five quiet valleys for the winter',
    'Away from the lifts there is room for snowshoes, sledges and long evenings by the stove.',
    'Most huts want to be booked by telephone, and some take no cards.',
  ),
  page(
    'http://archive.example/old-maps',
    'Old maps of the harbour',
    'Eighty maps from three centuries, scanned in full size and free to use.',
  ),
];

const STOP = new Set(
  'a an and are at der die das for from how i in ist is me of on or the to und was what when where which wie with'.split(' '),
);
const wordsOf = (text: string): string[] => (text.toLowerCase().match(/\p{L}{2,}/gu) ?? []).filter((word) => !STOP.has(word));

/** The pages that hold the most of the words asked for. */
export function found(query: string): AiSearchPage[] {
  const asked = wordsOf(query).map((word) => word.slice(0, 7));
  return EXAMPLE_WEB.map((one) => {
    const text = wordsOf([one.url, one.headline, ...one.paragraphs].join(' '));
    return { one, hits: asked.filter((word) => text.some((other) => other.startsWith(word))).length };
  })
    .filter(({ hits }) => hits > 0)
    .sort((first, second) => second.hits - first.hits)
    .map(({ one }) => one);
}
