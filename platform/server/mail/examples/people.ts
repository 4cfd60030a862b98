import { EXAMPLE_PEOPLE } from '../../identity/identity.ts';
import type { MailPerson } from '../store.ts';

const member = (id: string): Required<MailPerson> => {
  const { name, email } = EXAMPLE_PEOPLE.find((person) => person.id === id)!;
  return { name, address: email };
};

/** The example members, and those who write to them from outside. */
export const PEOPLE = {
  anna: member('member'),
  jonas: member('second'),
  marta: member('third'),
  pavel: member('admin'),
  elena: member('seller'),
  aiko: member('new'),
  friederike: { name: 'Dr. Friederike Hohenwarter-Lindenmayer', address: 'hohenwarter@lindenmayer-recht.example' },
  etienne: { name: 'Étienne Dubois', address: 'etienne@atelier-dubois.example' },
  claire: { name: 'Claire Fontaine', address: 'claire@galerie-fontaine.example' },
  heinrich: { name: 'Heinrich Großmann', address: 'grossmann@grossmann-bau.example' },
  sophie: { name: 'Sophie Berg', address: 'sophie.berg@familie-berg.example' },
  bank: { name: 'HOLVANT Bank', address: 'statements@holvant.example' },
  exchange: { name: 'ZUNT XCHG', address: 'listings@xchg.example' },
  railway: { name: 'Donaubahn', address: 'tickets@donaubahn.example' },
  house: { name: 'Hausverwaltung Schönfeld', address: 'service@hv-schoenfeld.example' },
  store: { name: 'Maison Céleste', address: 'bonjour@maison-celeste.example' },
  city: { name: 'ZUNT Land', address: 'news@zunt.example' },
} satisfies Record<string, MailPerson>;

export type ExamplePerson = keyof typeof PEOPLE;
