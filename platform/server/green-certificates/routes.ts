// Green certificates: applied for by companies, checked by the lawyers, and to be verified by everybody who holds one.
import type { GreenApplication, LaunchInfo } from '#company-register/rules/green.ts';
import { row, run } from '../base/data/database.ts';
import { answerFile, keepBytes, keptFile } from '../base/files/kept-files.ts';
import { upTo } from '../base/people/access.ts';
import type { Asked, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { anything, flag, oneOf, optional, readFields, text, textUpTo } from '../base/requests/fields.ts';
import { answeredBefore, once } from '../base/requests/once.ts';
import { bankState, keptListing, linkCertificate } from '../exchange/listings.ts';
import { administers, isRegistered, registeredOnly } from '../exchange/members.ts';
import { vendorsOf } from '../vendors/vendors.ts';
import { LAUNCH } from './launch.ts';
import { GREEN_SETTINGS } from './settings.ts';
import {
  certificateByNumber,
  greenState,
  greenTables,
  newApplication,
  reviewApplication,
  revokeCertificate,
  saveApplication,
  submitApplication,
} from './store.ts';

const GREEN = '/marketplace/api/xchg/green';
const PRESENTATIONS = 'presentations';

/** Only what an application asks for, as texts and ticks. */
function applicationFrom(given: Record<string, unknown>): GreenApplication {
  const record = (value: unknown): Record<string, unknown> =>
    value && typeof value === 'object' && !Array.isArray(value) ? (value as Record<string, unknown>) : {};
  const data = record(given.data);
  const criteria = record(given.criteria);
  const kinds = Array.isArray(given.kinds) ? given.kinds : [];
  return {
    data: Object.fromEntries(
      GREEN_SETTINGS.fields.map(({ key, max }) => [
        key,
        String(data[key] ?? '')
          .trim()
          .slice(0, max ?? 140),
      ]),
    ),
    kinds: GREEN_SETTINGS.kinds.map(([key]) => key).filter((key) => kinds.includes(key)),
    criteria: Object.fromEntries(
      GREEN_SETTINGS.criteria.map(({ key }) => {
        const { met, note } = record(criteria[key]);
        return [key, { met: met === true, note: String(note ?? '').slice(0, 600) }];
      }),
    ),
    declared: given.declared === true,
  };
}

export const greenCertificates: Subsystem = {
  name: 'green-certificates',
  tables: greenTables,
  routes(app, platform) {
    const { database } = platform;
    const answer = (asked: Asked, open?: string): Response =>
      asked.json(greenState(database, asked.get('person'), { admin: administers(asked, platform), open }));
    const given = (asked: Asked) =>
      readFields(asked, { data: anything, kinds: anything, criteria: anything, declared: anything, seen: anything, requestId: text });

    for (const path of [GREEN, `${GREEN}/*`]) app.use(path, registeredOnly(platform, 'Only a registered user applies here.'));
    app.get(GREEN, (asked) => {
      const person = asked.get('person');
      const made = answeredBefore<string>(database, person.id, `${GREEN} `);
      return asked.json({ ...greenState(database, person, { admin: administers(asked, platform) }), made });
    });
    app.post(GREEN, async (asked) => {
      const fields = await given(asked);
      return answer(
        asked,
        once(asked, platform, fields.requestId, () => newApplication(database, asked.get('person'), applicationFrom(fields))),
      );
    });
    app.put(`${GREEN}/:id`, async (asked) => {
      const id = asked.req.param('id');
      const fields = await given(asked);
      const seen = fields.seen ? applicationFrom(fields.seen as Record<string, unknown>) : undefined;
      saveApplication(database, asked.get('person'), id, applicationFrom(fields), seen);
      return answer(asked, id);
    });
    app.post(`${GREEN}/:id/submit`, async (asked) => {
      const { requestId } = await readFields(asked, { requestId: text });
      once(asked, platform, requestId, () => submitApplication(database, asked.get('person'), asked.req.param('id')));
      return answer(asked);
    });
    app.post(`${GREEN}/:id/review`, async (asked) => {
      const fields = { action: oneOf('certify', 'return'), checked: flag, note: textUpTo(600), seen: optional(text) };
      const decision = await readFields(asked, fields);
      reviewApplication(database, asked.get('person'), asked.req.param('id'), decision);
      return answer(asked);
    });
    app.post(`${GREEN}/:id/revoke`, async (asked) => {
      const { note } = await readFields(asked, { note: textUpTo(600) });
      revokeCertificate(database, asked.get('person'), asked.req.param('id'), note, administers(asked, platform));
      return answer(asked);
    });

    // A certificate that was issued is linked to the security that it speaks for.
    app.post('/marketplace/api/xchg/listings/:id/green-certificate', async (asked) => {
      const { number } = await readFields(asked, { number: textUpTo(24) });
      const listing = keptListing(database, asked.get('person'), asked.req.param('id'));
      const found = certificateByNumber(database, number.trim().toUpperCase());
      if (found?.status !== 'certified' || found.owner !== asked.get('person').id) refuse(404, 'No certificate in force has this number');
      linkCertificate(database, listing, found!.certificate!.number);
      return asked.json(bankState(database, asked.get('person'), { admin: administers(asked, platform) }));
    });

    launchRoutes(app, platform);
  },
};

/** Each member with a mailbox has one place in the city; it keeps the presentation of their project. */
const launchRoutes: Subsystem['routes'] = (app, platform) => {
  const { database, settings } = platform;
  const info = (person: { id: string; name: string; email: string; isAdmin: boolean }): LaunchInfo => {
    if (!isRegistered(platform, person)) return { registered: false, vendors: [] };
    const vendors = vendorsOf(platform, person).map(({ id, number, name, buildingName }) => {
      const kept = row<{ name: string; at: number }>(
        database,
        'select name, at from project_presentations where owner = ? and vendor = ?',
        person.id,
        id,
      );
      const url = `${LAUNCH.api}/${encodeURIComponent(id)}/presentation.pdf`;
      const presentation = kept && { name: kept.name, url, uploadedAt: new Date(kept.at).toISOString() };
      return { id, number, name, buildingName, ...(presentation && { presentation }) };
    });
    return { registered: true, vendors };
  };
  app.get(LAUNCH.api, (asked) => asked.json(info(asked.get('person'))));
  app.put(LAUNCH.api, upTo(Math.ceil(LAUNCH.max * 1.4)), async (asked) => {
    const person = asked.get('person');
    const { vendorId, fileName, contentBase64 } = await readFields(asked, { vendorId: text, fileName: textUpTo(200), contentBase64: text });
    if (!info(person).vendors.some(({ id }) => id === vendorId)) refuse(403, 'Register your vendor building first.');
    const bytes = Buffer.from(contentBase64, 'base64');
    if (bytes.subarray(0, 5).toString('latin1') !== '%PDF-') refuse(415, 'Choose a PDF');
    if (bytes.length > LAUNCH.max) refuse(413, 'The project presentation may be at most 20 MB');
    const digest = keepBytes(settings, PRESENTATIONS, bytes);
    run(
      database,
      'insert or replace into project_presentations values (?, ?, ?, ?, ?, ?)',
      person.id,
      vendorId,
      fileName || 'Presentation.pdf',
      digest,
      bytes.length,
      Date.now(),
    );
    return asked.json(info(person));
  });
  app.get(`${LAUNCH.api}/:vendor/presentation.pdf`, (asked) => {
    const kept = row<{ name: string; digest: string; size: number }>(
      database,
      'select name, digest, size from project_presentations where owner = ? and vendor = ?',
      asked.get('person').id,
      asked.req.param('vendor'),
    );
    if (!kept) return refuse(404, 'There is no presentation yet.');
    return answerFile(asked, keptFile(settings, PRESENTATIONS, kept.digest), { ...kept, type: 'application/pdf' });
  });
};
