// The organisations that mailboxes can belong to. A house of real members names its own in a setting, each with whoever administers it:
// "Atelier Rossi: elena@zunt.example marta@zunt.example; Berg & Partner".
import { rows, run } from '../base/data/database.ts';
import type { Platform } from '../base/platform.ts';
import { memberBehind } from '../mail/mailboxes.ts';

export const organisationTables = ['create table provisioned_organisations (id text primary key, name text not null);'];

const EXAMPLES: Record<string, string> = { zunt: 'ZUNT', atelier: 'Atelier Rossi', partner: 'Berg & Partner' };

interface Organisation {
  id: string;
  name: string;
  administrators: string[];
}

const idOf = (name: string): string =>
  Object.keys(EXAMPLES).find((id) => EXAMPLES[id] === name) ??
  name
    .normalize('NFKD')
    .toLowerCase()
    .replace(/\p{M}/gu, '')
    .replace(/[^\p{L}\p{N}]+/gu, '-');

const namedIn = (setting: string): Organisation[] =>
  setting.split(';').flatMap((part) => {
    const [name = '', administrators = ''] = part.split(':').map((text) => text.trim());
    return name ? { id: idOf(name), name, administrators: administrators.split(/[\s,]+/).filter(Boolean) } : [];
  });

/** One that the setting names no longer keeps its name, for the mailboxes that belong to it. */
export function keepOrganisations({ database, settings }: Platform): void {
  for (const { id, name } of namedIn(settings.organisations))
    run(database, 'insert or replace into provisioned_organisations values (?, ?)', id, name);
}

/** Their names, by id. */
export function organisationNames({ database, settings }: Platform): Record<string, string> {
  if (settings.exampleData) return EXAMPLES;
  const known = rows<{ id: string; name: string }>(
    database,
    `select distinct record ->> 'organizationId' as id, coalesce(name, '') as name
     from provisioned_profiles left join provisioned_organisations on id = record ->> 'organizationId' where record ->> 'organizationId' <> ''`,
  );
  return {
    ...Object.fromEntries(known.map(({ id, name }) => [id, name || (EXAMPLES[id] ?? id)])),
    ...Object.fromEntries(namedIn(settings.organisations).map(({ id, name }) => [id, name])),
  };
}

/** The organisation that the setting gives somebody to administer. */
export const organisationGivenTo = ({ database, settings }: Platform, person: string): string =>
  (!settings.exampleData &&
    namedIn(settings.organisations).find(({ administrators }) =>
      administrators.some((address) => memberBehind(database, address)?.id === person),
    )?.id) ||
  '';
