// What mail programs call the fields of an address book in German, French, Italian and Spanish. The English names count before them.
import type { ContactTexts, PhoneLabel } from './contact.ts';

/** Without accents and signs: each program writes them its own way. */
export const plainHeader = (header: string): string =>
  header
    .normalize('NFD')
    .replace(/\p{M}/gu, '')
    .toLowerCase()
    .replaceAll('ß', 'ss')
    .replace(/[^a-z0-9]+/g, ' ')
    .trim();

type Named = 'firstName' | 'lastName' | 'name' | 'organization' | 'jobTitle' | 'street' | 'city' | 'region' | 'postalCode' | 'country';

/** Of addresses the private ones stand last: where both are there, the firm's is taken, as in English. */
export const ABROAD: Readonly<Record<Named & keyof (ContactTexts & { name: string }), readonly string[]>> & {
  readonly birthday: readonly string[];
  readonly notes: readonly string[];
} = {
  firstName: ['vorname', 'prenom', 'nome', 'nombre'],
  lastName: ['nachname', 'familienname', 'nom de famille', 'nom', 'cognome', 'apellidos', 'apellido'],
  name: ['anzeigename', 'vollstandiger name', 'nom complet', 'nom a afficher', 'nome completo', 'nome visualizzato', 'nombre completo'],
  organization: ['firma', 'organisation', 'unternehmen', 'societe', 'entreprise', 'societa', 'azienda', 'organizacion', 'empresa'],
  jobTitle: ['position', 'beruf', 'funktion', 'arbeitstitel', 'fonction', 'poste', 'posizione', 'qualifica', 'puesto', 'cargo'],
  street: [
    ...['strasse geschaftlich', 'dienstlich adresse', 'rue bureau', 'via uff', 'calle del trabajo'],
    ...['strasse privat', 'privat adresse', 'rue domicile', 'via ab', 'calle particular'],
    ...['strasse', 'adresse', 'rue', 'via', 'indirizzo', 'calle', 'direccion'],
  ],
  city: [
    ...['ort geschaftlich', 'dienstlich ort', 'ville bureau', 'citta uff', 'ciudad de trabajo'],
    ...['ort privat', 'privat ort', 'ville domicile', 'citta ab', 'ciudad de residencia'],
    ...['ort', 'stadt', 'wohnort', 'ville', 'citta', 'ciudad', 'localidad'],
  ],
  region: [
    ...['region geschaftlich', 'dienstlich bundesland', 'dep region bureau', 'provincia uff', 'provincia o estado de trabajo'],
    ...['bundesland kanton privat', 'privat bundesland', 'dep region domicile', 'provincia ab', 'provincia o estado de residencia'],
    ...['bundesland', 'kanton', 'departement', 'provincia'],
  ],
  postalCode: [
    ...['postleitzahl geschaftlich', 'dienstlich plz', 'code postal bureau', 'cap uff', 'codigo postal del trabajo'],
    ...['postleitzahl privat', 'privat plz', 'code postal domicile', 'cap ab', 'codigo postal de residencia'],
    ...['plz', 'postleitzahl', 'code postal', 'cap', 'codigo postal'],
  ],
  country: [
    ...['land region geschaftlich', 'dienstlich land', 'pays region bureau', 'paese uff', 'pais o region del trabajo'],
    ...['land region privat', 'privat land', 'pays region domicile', 'paese ab', 'pais o region de residencia'],
    ...['land', 'pays', 'paese', 'pais'],
  ],
  birthday: ['geburtstag', 'geburtsdatum', 'anniversaire', 'date de naissance', 'compleanno', 'data di nascita', 'cumpleanos'],
  notes: ['notizen', 'bemerkungen', 'note', 'notas'],
};

/** In these languages the day comes first. */
export const dayAbroad = (text: string): string =>
  text.replace(
    /^(\d{1,2})[./-](\d{1,2})[./-](\d{4})$/,
    (_, day: string, month: string, year: string) => `${year}-${month.padStart(2, '0')}-${day.padStart(2, '0')}`,
  );

/**
 * In English some countries write the day first, others the month. A day after the 12th tells which, for the whole table. Gives what reads a
 * date of it.
 */
export function dayInEnglish(table: string): (text: string) => string {
  const isDayFirst = /(?<![\d/])(?:1[3-9]|2\d|3[01])\/\d{1,2}\/\d{4}(?!\d)/.test(table);
  const isMonthFirst = /(?<![\d/])\d{1,2}\/(?:1[3-9]|2\d|3[01])\/\d{4}(?!\d)/.test(table);
  return (text) => {
    // What some programs write where there is none.
    if (/^0\/0\/0+$/.test(text)) return '';
    const isTold = text.includes('/') ? isDayFirst !== isMonthFirst : text.includes('.');
    return isTold ? dayAbroad(isMonthFirst ? text.replace(/^(\d+)\/(\d+)\//, '$2/$1/') : text) : text;
  };
}

const MAIL = /\be?mail\b|messagerie|courriel|correo|posta elettronica/;
const PHONE = /\btel\b|telefon|telephone|mobil|handy|portable|cellulare|movil/;
const NO_PHONE = /fax|telex/;

const LABELS: readonly [PhoneLabel, RegExp][] = [
  ['mobile', /mobil|cell|handy|portable|movil/],
  ['work', /work|business|geschaft|dienst|arbeit|buro|firma|bureau|travail|uff|lavoro|trabajo|oficina/],
  ['home', /home|privat|domicile|\bab\b|casa|particular|residencia/],
  ['main', /\bmain\b|haupt|principal/],
];

/** What a column beside a number or an address calls it; undefined where it says nothing. */
export function saidLabel(text: string): PhoneLabel | undefined {
  const said = plainHeader(text);
  return said ? (!NO_PHONE.test(said) && LABELS.find(([, called]) => called.test(said))?.[0]) || 'other' : undefined;
}

/** Some tables have a column for each part of a birthday. */
export const BIRTH = {
  year: ['birth year', 'geburtsjahr', 'annee de naissance', 'anno di nascita', 'ano de nacimiento'],
  month: ['birth month', 'geburtsmonat', 'mois de naissance', 'mese di nascita', 'mes de nacimiento'],
  day: ['birth day', 'geburtstag', 'jour de naissance', 'giorno di nascita', 'dia de nacimiento'],
} as const;

export const isMailAbroad = (header: string, cell: string): boolean => MAIL.test(header) && cell.includes('@');

/** The label of a phone's column; undefined for any other. */
export const phoneAbroad = (header: string, cell: string): PhoneLabel | undefined =>
  PHONE.test(header) && !NO_PHONE.test(header) && /\d.*\d.*\d/.test(cell)
    ? (LABELS.find(([, called]) => called.test(header))?.[0] ?? 'other')
    : undefined;
