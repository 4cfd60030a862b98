// Postal codes and addresses. No map service can be asked here, so there are a few examples.

import { ZUVEDIZUZ_COUNTRIES } from '#contacts/rules/countries.ts';
import { searchable } from '#page/rules/searchable.ts';

interface Place {
  postalCode: string;
  city: string;
  region: string;
}
interface FoundAddress {
  label: string;
  address: string;
  city: string;
  postalCode: string;
  region: string;
  countryCode: string;
}

/** By country: postal code, city and region, with a street where one is known. */
const PLACES: Record<string, string[]> = {
  AT: [
    '1010 Wien, Wien, Kärntner Straße 10',
    '1070 Wien, Wien, Lindengasse 14',
    '1100 Wien, Wien, Am Hauptbahnhof 1',
    '4020 Linz, Oberösterreich, Landstraße 49',
    '5020 Salzburg, Salzburg, Getreidegasse 9',
    '6020 Innsbruck, Tirol, Maria-Theresien-Straße 18',
    '8010 Graz, Steiermark, Herrengasse 16',
    '8011 Graz, Steiermark',
    '6800 Feldkirch, Vorarlberg',
    '6800 Frastanz, Vorarlberg',
  ],
  DE: [
    '10115 Berlin, Berlin, Invalidenstraße 43',
    '20095 Hamburg, Hamburg, Mönckebergstraße 7',
    '50667 Köln, Nordrhein-Westfalen, Hohe Straße 52',
    '80331 München, Bayern, Marienplatz 8',
    '80333 München, Bayern',
  ],
  CH: ['3011 Bern, Bern, Kramgasse 49', '4051 Basel, Basel-Stadt', '8001 Zürich, Zürich, Bahnhofstrasse 31'],
  IT: ['00184 Roma, Lazio, Via Nazionale 7', '20121 Milano, Lombardia, Via Brera 28', '50122 Firenze, Toscana'],
  US: ['10001 New York, NY, 350 W 31st St', '60601 Chicago, IL, 233 N Michigan Ave', '94103 San Francisco, CA'],
  GB: ['EC1A 1BB London, England, 1 Bartholomew Close', 'M1 1AE Manchester, England'],
  PT: ['1100-148 Lisboa, Lisboa, Rua Augusta 24'],
};

interface Known extends Place {
  country: string;
  street?: string;
}
const KNOWN: Known[] = Object.entries(PLACES).flatMap(([country, lines]) =>
  lines.map((line) => {
    const [, postalCode = '', city = '', region = '', street] = /^(\S+(?: \d\w+)?) ([^,]+), ([^,]+)(?:, (.+))?$/.exec(line) ?? [];
    return { country, postalCode, city, region, street };
  }),
);

export const placesWith = (country: string, code: string): Place[] =>
  KNOWN.filter((one) => one.country === country && one.postalCode.toLowerCase().startsWith(code.trim().toLowerCase())).map(
    ({ postalCode, city, region }) => ({ postalCode, city, region }),
  );

const names = new Intl.DisplayNames(['en'], { type: 'region' });

/** Addresses that hold every word of the query; without a country those of all. */
export function findAddresses(query: string, country: string): FoundAddress[] {
  const words = searchable(query)
    .split(/[\s,]+/)
    .filter(Boolean);
  const asked = ZUVEDIZUZ_COUNTRIES.some(({ code }) => code === country);
  return KNOWN.filter((one) => one.street && (!asked || one.country === country))
    .map(({ country: countryCode, street: address = '', ...place }) => ({
      ...place,
      address,
      countryCode,
      label: `${address}, ${place.postalCode} ${place.city}, ${names.of(countryCode)}`,
    }))
    .filter(({ label }) => words.every((word) => searchable(label).includes(word)));
}
