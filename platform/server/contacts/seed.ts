import { run } from '../base/database.ts';
import type { Platform } from '../base/platform.ts';

const FIRST_NAMES = 'Anna Jonas Marta Pavel Elena Aiko Heinrich Céleste Luca Ingrid Tomás Yasmin Émile Zofia Björn'.split(' ');
const LAST_NAMES = 'Berg Weber Keller Novák Rossi Tanaka Großmann Dubois Hohenwarter-Lindenmayer Sørensen'.split(' ');
const FIRMS = ['Schönfeld Immobilien', 'Maison Céleste', 'Nordlicht Energie', 'Tower Works', ''];

/** People with different names and addresses, the same ones each time. */
export function addContacts({ database }: Platform, series: string, count: number): void {
  for (let index = 0; index < count; index += 1) {
    const firstName = FIRST_NAMES[index % FIRST_NAMES.length]!;
    const lastName = LAST_NAMES[Math.floor(index / FIRST_NAMES.length) % LAST_NAMES.length]!;
    const email = `${series}.${index + 1}@people.example`;
    const phone = `+43 660 ${String(1_000_000 + index)}`;
    const record = {
      name: `${firstName} ${lastName}`,
      firstName,
      lastName,
      organization: FIRMS[index % FIRMS.length],
      emails: [{ label: 'work', value: email }],
      phones: [{ label: 'mobile', value: phone }],
      email,
      mobilePhone: phone,
    };
    run(database, 'insert into contacts values (?, ?, ?)', `${series}-${index + 1}`, 'member', JSON.stringify(record));
  }
}
