// A member proves who they are. What they send is seen by themselves and by staff who review, and by nobody else.

import { createRequire } from 'node:module';
import { dirname, join } from 'node:path';
import QRCode from 'qrcode';
import { ZUVEDIZUZ_COUNTRIES } from '#contacts/rules/countries.ts';
import type { BioOptions } from '#identity-check/rules/bio.ts';
import { type DocumentStep, KYC_MOST_FILES, type KycStatus, TOO_MANY_FILES } from '#identity-check/rules/kyc-status.ts';
import { forGuests, upTo } from '../base/people/access.ts';
import type { Asked, Platform, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { type Field, list, readFields, record, text, textUpTo } from '../base/requests/fields.ts';
import { once } from '../base/requests/once.ts';
import { openedAt } from '../base/requests/opened-at.ts';
import { answerPackageFile } from '../base/site/unchanged.ts';
import { assistedTables } from './assisted.ts';
import { assistedRoutes } from './assisted-routes.ts';
import { bioOptions, takeBio } from './bio.ts';
import { answerPaper, dropUnnamedPapers, paperBytes, unnamedPaperTables } from './papers.ts';
import { approveByItself, endReminder, reminderTables, reviewRoutes, reviewTables } from './review.ts';
import { seedIdentityCheck } from './seed.ts';
import { staffScanRoutes, staffScanTables } from './staff-scan.ts';
import { DOCUMENT_TYPES, identityTables, kycStatus, saveProfile, sendDocuments } from './store.ts';

/** What finds a face in the browser comes with the packages that do it there. */
const packages = createRequire(import.meta.url);
const FACE_MODELS = join(dirname(packages.resolve('@vladmandic/human')), '../models');
const FACE_RUNTIME = dirname(packages.resolve('@tensorflow/tfjs-backend-wasm/dist/tfjs-backend-wasm.wasm'));
const MODEL_TYPES = { json: 'application/json', bin: 'application/octet-stream', wasm: 'application/wasm' };

/** Three files of ten megabytes, as text. */
const MOST_SENT = 45_000_000;

const country: Field<string> = (given, name) => {
  const code = text(given, name);
  return !code || ZUVEDIZUZ_COUNTRIES.some((one) => one.code === code)
    ? code
    : refuse(400, 'Choose a country from the list.', { field: name });
};

const birthDate: Field<string> = (given, name) => {
  const day = text(given, name);
  if (!day) return '';
  const date = /^\d{4}-\d{2}-\d{2}$/.test(day) ? new Date(`${day}T00:00:00Z`) : undefined;
  const isDay = !!date && !Number.isNaN(date.getTime()) && date.toISOString().startsWith(day);
  return isDay && date.getTime() < Date.now() ? day : refuse(400, 'This cannot be a date of birth.', { field: name });
};

const answer = (asked: Asked, { database }: Platform): Response =>
  asked.json(kycStatus(database, asked.get('person').id) satisfies KycStatus);

/** After something that may have been asked for again. */
function taken(asked: Asked, platform: Platform): Response {
  endReminder(platform, asked.get('person').id);
  return answer(asked, platform);
}

const siteAddress = (asked: Asked, { settings }: Platform): string => settings.publicSite || openedAt(asked);

export const identityCheck: Subsystem = {
  name: 'identity-check',
  tables: [...identityTables, reviewTables, staffScanTables, assistedTables, reminderTables, unnamedPaperTables],
  routes(app, platform) {
    dropUnnamedPapers(platform);
    app.get('/kyc/api/status', (asked) => answer(asked, platform));

    app.put('/kyc/api/profile', async (asked) => {
      const { requestId, ...profile } = await readFields(asked, {
        legalName: textUpTo(200),
        dateOfBirth: birthDate,
        nationality: country,
        residenceCountry: country,
        requestId: textUpTo(80),
      });
      once(asked, platform, requestId, () =>
        saveProfile(platform.database, asked.get('person').id, { ...profile, legalName: profile.legalName.trim() }),
      );
      return taken(asked, platform);
    });

    app.post('/kyc/api/documents/:step', upTo(MOST_SENT), async (asked) => {
      const step = asked.req.param('step') as DocumentStep;
      if (!Object.hasOwn(DOCUMENT_TYPES, step)) refuse(404, 'There is no such step.');
      const { type, files, requestId } = await readFields(asked, {
        type: text,
        files: list(record({ name: textUpTo(255), contentBase64: text })),
        requestId: textUpTo(80),
      });
      if (!DOCUMENT_TYPES[step].some(([key]) => key === type)) refuse(400, 'Choose the kind of document first');
      if (files.length === 0) refuse(400, 'Choose the pictures or the PDF first');
      if (files.length > KYC_MOST_FILES) refuse(400, TOO_MANY_FILES);
      const papers = files.map(({ name, contentBase64 }) => ({ name: name || 'Document', bytes: paperBytes(contentBase64) }));
      once(asked, platform, requestId, () => sendDocuments(platform, asked.get('person').id, step, type, papers));
      return taken(asked, platform);
    });

    staffScanRoutes(app, platform);
    assistedRoutes(app, platform);

    app.post('/kyc/api/bio/options', async (asked) => asked.json((await bioOptions(asked, platform)) satisfies BioOptions));
    app.post('/kyc/api/bio', async (asked) => {
      await takeBio(asked, platform);
      approveByItself(platform, asked.get('person').id);
      return taken(asked, platform);
    });

    reviewRoutes(app, platform);

    // It leads to the panel and signs nobody in: whoever photographs the screen has nothing.
    app.post('/kyc/api/phone', async (asked) => {
      const address = new URL('/?verify=1', siteAddress(asked, platform)).href;
      return asked.json({ qr: await QRCode.toDataURL(address, { margin: 1, width: 400 }) });
    });

    for (const size of ['thumb', 'file'])
      app.get(`/kyc/api/${size}/:step/:place`, (asked) =>
        answerPaper(asked, platform, { person: asked.get('person').id, small: size === 'thumb', ...asked.req.param() }),
      );

    app.get(
      '/face-model/:file{(?:blazeface|facemesh|iris)\\.(?:json|bin)|tfjs-backend-wasm(?:-threaded)?(?:-simd)?\\.wasm}',
      forGuests,
      (asked) => {
        const file = asked.req.param('file');
        const kind = file.split('.')[1] as keyof typeof MODEL_TYPES;
        return answerPackageFile(asked, join(kind === 'wasm' ? FACE_RUNTIME : FACE_MODELS, file), MODEL_TYPES[kind]);
      },
    );

    app.get('/register/dezezir.png', forGuests, async (asked) => {
      const picture = await QRCode.toBuffer(new URL('/register/dezezir', siteAddress(asked, platform)).href, { margin: 2, width: 400 });
      return asked.body(new Uint8Array(picture), 200, { 'Content-Type': 'image/png', 'Cache-Control': 'public, max-age=3600' });
    });
  },
  seed: seedIdentityCheck,
};
