// One example member waits for staff to look at who they are. Her papers are drawn.
import { readFileSync } from 'node:fs';
import type { Platform } from '../base/platform.ts';
import { saveProfile, sendBio, sendDocuments } from './store.ts';

const paper = (name: string) => ({ name, bytes: readFileSync(new URL(`./examples/${name}`, import.meta.url)) });

export function seedIdentityCheck(platform: Platform): void {
  const person = 'seller';
  const profile = { legalName: 'Elena Maria Rossi', dateOfBirth: '1991-03-14', nationality: 'IT', residenceCountry: 'IT' };
  saveProfile(platform.database, person, profile);
  sendDocuments(platform, person, 'id', 'national-id', [paper('identity-card.jpg')]);
  sendDocuments(platform, person, 'address', 'utility-bill', [paper('electricity-bill.jpg')]);
  const at = new Date().toISOString();
  const scan = {
    at,
    needsReview: false,
    device: 'Example',
    location: { latitude: 45.4669, longitude: 9.19, accuracy: 12, observedAt: at },
  };
  sendBio(platform, person, { ...scan, presence: 4, motion: 0.2, face: { seen: ['left', 'blink', 'smile'] } }, [paper('face.jpg')]);
}
