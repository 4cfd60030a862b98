import { normalizeContact } from '#contacts/rules/contact.ts';
import { run } from '../base/data/database.ts';
import type { Platform } from '../base/platform.ts';
import { chooseFace } from './faces.ts';

/** Work, home and mobile entries by their first letter. */
const labelled = (entries: string[]) => {
  const labels: Record<string, string> = { w: 'work', h: 'home', m: 'mobile' };
  return entries.map((entry) => ({ label: labels[entry[0]!], value: entry.slice(2) }));
};

const EXAMPLES: Record<string, unknown>[] = [
  {
    prefix: 'Ms',
    firstName: 'Marta',
    lastName: 'Keller',
    organization: 'Harbour Estates',
    jobTitle: 'Head of leasing',
    divisionCategory: 'corp',
    emails: labelled(['w:marta@harbour-estates.example', 'h:marta@keller-wien.example']),
    phones: labelled(['m:+43 664 555 0142', 'w:+43 1 555 0190']),
    birthday: '--03-14',
    street: 'Lindengasse 14',
    postalCode: '1070',
    city: 'Wien',
    region: 'Wien',
    country: 'Austria',
    notes: 'Prefers calls before ten. Sends drafts on Tuesdays.',
  },
  { name: 'Marta K.', emails: labelled(['w:marta@harbour-estates.example']), phones: labelled(['m:+43 660 555 0171']) },
  { name: 'Keller, Marta (leasing)', emails: labelled(['w:marta@harbour-estates.example']), notes: 'Met at the trade fair.' },
  {
    prefix: 'Dr',
    firstName: 'Katharina',
    lastName: 'Hohenwarter-Lindenmayer',
    organization: 'Kanzlei Hohenwarter',
    jobTitle: 'Notarin',
    emails: labelled(['w:kanzlei@hohenwarter.example']),
    phones: labelled(['w:+43 1 555 0133']),
    street: 'Kärntner Straße 10',
    postalCode: '1010',
    city: 'Wien',
    country: 'Austria',
  },
  {
    firstName: 'Felix',
    lastName: 'Brandt',
    organization: 'Brandt Haustechnik',
    phones: labelled(['w:+49 40 555 0118', 'm:+49 171 555 0119']),
    messengers: [{ service: 'whatsapp', handle: '+49 171 555 0119' }],
    city: 'Hamburg',
    country: 'Germany',
  },
  {
    firstName: 'Heinrich',
    lastName: 'Großmann',
    organization: 'Grundstücksverkehrsgenehmigungsbehörde',
    jobTitle: 'Sachbearbeiter',
    emails: labelled(['w:grossmann@grossmann-bau.example']),
    phones: labelled(['w:0316 555 0127']),
    country: 'Austria',
  },
  { firstName: 'Lucia', lastName: 'Ferrari', nickname: 'Nonna', phones: labelled(['h:+39 055 555 0131']), birthday: '1941-02-08' },
  {
    firstName: 'Samira',
    lastName: 'Haddad',
    organization: 'Lantern Kitchens',
    jobTitle: 'Joiner',
    emails: labelled(['w:samira.haddad@lantern.example']),
    messengers: [{ service: 'telegram', handle: '@samira_builds' }],
  },
  {
    firstName: 'Tomás',
    lastName: 'Oliveira',
    organization: 'Quillmark Paper',
    jobTitle: 'Sales',
    emails: labelled(['w:tomas@quillmark.example']),
    phones: labelled(['w:+351 21 555 0164']),
    country: 'Portugal',
  },
  {
    firstName: 'Étienne',
    lastName: 'Dubois',
    organization: 'Atelier Dubois',
    emails: labelled(['w:etienne@atelier-dubois.example']),
    phones: labelled(['m:+33 6 55 50 12 34']),
    companyWebsite: 'atelier-dubois.example',
    country: 'France',
  },
  { firstName: 'Sophie', lastName: 'Berg', emails: labelled(['h:sophie.berg@familie-berg.example']), birthday: '1992-11-30' },
  { name: 'Hausverwaltung Schönfeld', emails: labelled(['w:service@hv-schoenfeld.example']), phones: labelled(['w:+43 1 555 0100']) },
];

const MEMBER_FACES = { member: 'bun', second: 'beard', third: 'long-hair', admin: 'glasses', seller: 'curls' };
/** By their place among the examples. Others have none yet. */
const CONTACT_FACES = { 1: 'long-hair', 5: 'short-hair', 7: 'silver', 8: 'headscarf', 10: 'moustache' };

export function addExamples(platform: Platform): void {
  for (const [index, example] of EXAMPLES.entries()) addCard(platform, 'member', `example-${index + 1}`, example);
  addContacts(platform, 'second', 6);
  for (const mailbox of ['member', 'second', 'third'])
    for (const [key, avatar] of Object.entries(MEMBER_FACES)) chooseFace(platform, mailbox, `member:${key}`, avatar);
  for (const [index, avatar] of Object.entries(CONTACT_FACES)) chooseFace(platform, 'member', `contact:example-${index}`, avatar);
}

const FIRST_NAMES = 'Anna Jonas Marta Pavel Elena Aiko Heinrich Céleste Luca Ingrid Tomás Yasmin Émile Zofia Björn'.split(' ');
const LAST_NAMES = 'Berg Weber Keller Novák Rossi Tanaka Großmann Dubois Hohenwarter-Lindenmayer Sørensen'.split(' ');
const FIRMS = ['Schönfeld Immobilien', 'Maison Céleste', 'Nordlicht Energie', 'Tower Works', ''];

/** People with different names and addresses, the same ones each time. */
export function addContacts(platform: Platform, mailbox: string, count: number): void {
  for (let index = 0; index < count; index += 1) {
    const series = `${mailbox}-${count}-${index + 1}`;
    addCard(platform, mailbox, series, {
      firstName: FIRST_NAMES[index % FIRST_NAMES.length],
      lastName: LAST_NAMES[Math.floor(index / FIRST_NAMES.length) % LAST_NAMES.length],
      organization: FIRMS[index % FIRMS.length],
      emails: labelled([`w:${series}@people.example`]),
      phones: labelled([`m:+43 660 ${1_000_000 + index}`]),
    });
  }
}

function addCard({ database }: Platform, mailbox: string, id: string, card: object): void {
  run(database, 'insert into contacts values (?, ?, ?)', id, mailbox, JSON.stringify(normalizeContact(card)));
}
