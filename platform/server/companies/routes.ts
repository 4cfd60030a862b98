// The corporate register: a member's companies. Each call that changes one answers with the whole register as the member sees it.
import { wholeNumber } from '#company/rules/numbers.ts';
import { type CompanyHolder, FILING, RESOLUTION } from '#company/rules/records.ts';
import { forGuests, upTo } from '../base/access.ts';
import { inOneStep } from '../base/database.ts';
import { anything, list, readFields, record, text, textUpTo } from '../base/fields.ts';
import { once } from '../base/once.ts';
import type { Asked, Platform, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { holdsShares } from '../company-register/shareholdings.ts';
import { bookTables, isBooked } from './books/journal.ts';
import { reportPdf } from './books/reports.ts';
import { bookRoutes } from './books/routes.ts';
import { readData, requireData } from './data-form.ts';
import { answerDocument, answerPreview, keepDocument, UPLOADED_KINDS, uploadedBytes } from './documents.ts';
import { holdMeeting, writeFormation } from './formation.ts';
import { readCodes } from './identifiers.ts';
import { payrollTables } from './payroll/payroll.ts';
import { payrollRoutes } from './payroll/routes.ts';
import { readableCompany } from './readers.ts';
import { companiesToReview, giveCodes, mayReadProof, receivePapers, returnPapers, reviewedCompany } from './review.ts';
import { seedCompanies, seedLongBooks } from './seed.ts';
import { companyRecord, corporateState, isRegistered, sharesHeld } from './state.ts';
import { addCompany, type Company, changeCompany, companyTables, type Kept, LARGEST_RECORD, ownCompany } from './store.ts';
import { convertShares, requireOpenFilings, sendPapers } from './way.ts';

const REGISTER = '/marketplace/api/corporate';

const draft = {
  data: anything,
  holders: list(record({ id: text, name: textUpTo(120), email: textUpTo(254), address: textUpTo(400), shares: textUpTo(40) })),
};

/** Only registered users keep companies. */
export function requireRegistered(asked: Asked, platform: Platform): string {
  const person = asked.get('person');
  return isRegistered(platform, person) ? person.id : refuse(403, 'Register first: companies are kept by registered users.');
}

const sentData = (data: unknown): Record<string, unknown> =>
  data && typeof data === 'object' && !Array.isArray(data) ? (data as Record<string, unknown>) : {};

function readHolders(sent: readonly CompanyHolder[]): CompanyHolder[] {
  const ids = new Set<string>();
  return sent.map(({ id, name, email, address, shares }) => {
    if (!name.trim()) refuse(400, 'Each shareholder needs a name.');
    const count = wholeNumber(shares) ?? refuse(400, `${name.trim()}: write the shares as a whole number, such as 1000`);
    const own = id && !ids.has(id) ? id : crypto.randomUUID();
    ids.add(own);
    return { id: own, name: name.trim(), email: email.trim(), address, shares: count };
  });
}

/** A company as it would be with what was sent; refused when that is no company. */
function withDraft(before: Pick<Kept, 'data' | 'splits' | 'lawfirm'>, sent: { data: unknown; holders: CompanyHolder[] }) {
  if (before.lawfirm.receivedAt) refuse(409, 'The law firm has the company’s papers. Its data stays as it is.');
  const data = { ...before.data, ...readData(sentData(sent.data)) };
  if (before.splits.length > 0 && ['currency', 'shares', 'nominal'].some((key) => data[key] !== before.data[key])) {
    refuse(409, 'The shares were converted. Their currency, number and nominal value stay as they are.');
  }
  requireData(data);
  const holders = readHolders(sent.holders);
  if (sharesHeld(holders) > BigInt(data.shares!)) refuse(400, 'The shareholders hold more shares than the company has.');
  return { data, holders };
}

export const companies: Subsystem = {
  name: 'companies',
  tables: [...companyTables, ...bookTables, ...payrollTables],
  routes(app, platform) {
    const { database } = platform;

    app.get(REGISTER, (asked) => asked.json(corporateState(platform, asked.get('person'))));

    app.post(REGISTER, upTo(LARGEST_RECORD), async (asked) => {
      const owner = requireRegistered(asked, platform);
      const { requestId, ...sent } = await readFields(asked, { ...draft, requestId: text });
      const created = once(asked, platform, requestId, () =>
        addCompany(database, owner, withDraft({ data: {}, splits: [], lawfirm: {} }, sent)),
      );
      return asked.json(corporateState(platform, asked.get('person'), { created }));
    });

    /** Changes one of the member's companies, once for each request id, and answers with the register. */
    function change(asked: Asked, requestId: string, work: (company: Company) => unknown): Response {
      const owner = requireRegistered(asked, platform);
      once(asked, platform, requestId, () => void work(ownCompany(database, owner, asked.req.param('id')!)));
      return asked.json(corporateState(platform, asked.get('person')));
    }

    app.put(`${REGISTER}/:id`, upTo(LARGEST_RECORD), async (asked) => {
      const sent = await readFields(asked, draft);
      return change(asked, '', ({ id, kept }) => {
        const changed = withDraft(kept, sent);
        const { currency } = kept.data;
        if (changed.data.currency !== currency && isBooked(database, id)) {
          refuse(409, `The books are kept in ${currency}. The currency stays as it is.`);
        }
        changeCompany(database, id, changed);
      });
    });

    app.post(`${REGISTER}/:id/split`, async (asked) => {
      const { shares, requestId } = await readFields(asked, { shares: textUpTo(60), requestId: text });
      return change(asked, requestId, (company) => convertShares(database, company, shares));
    });

    app.post(`${REGISTER}/:id/documents`, async (asked) => {
      const sent = await readFields(asked, { kind: text, name: textUpTo(255), contentBase64: text, requestId: text });
      const { kind, requestId } = sent;
      if (!UPLOADED_KINDS.has(kind)) refuse(400, 'Choose what kind of document this is.');
      const content = uploadedBytes(sent.contentBase64);
      return change(asked, requestId, ({ id, kept }) => {
        if (kind === FILING || kind === RESOLUTION) requireOpenFilings(kept);
        keepDocument(platform, id, { kind, name: sent.name || 'Document', content });
        changeCompany(database, id, {});
      });
    });

    app.get(`${REGISTER}/:id/documents/:document`, forGuests, (asked) => {
      const document = asked.req.param('document');
      const { id } = readableCompany(
        asked,
        platform,
        (person, company) => person.id === company.owner || mayReadProof(database, person, company, document),
      );
      return answerDocument(asked, platform, id, document);
    });
    app.get(`${REGISTER}/:id/documents/:document/preview`, forGuests, (asked) => {
      const { id } = readableCompany(asked, platform);
      return answerPreview(asked, platform, id, asked.req.param('document'));
    });

    app.post(`${REGISTER}/:id/formation/documents`, async (asked) => {
      const { requestId } = await readFields(asked, { requestId: text });
      return change(asked, requestId, (company) => writeFormation(platform, company));
    });

    app.post(`${REGISTER}/:id/board/meetings`, async (asked) => {
      const { agenda, requestId } = await readFields(asked, { agenda: textUpTo(1200), requestId: text });
      return change(asked, requestId, (company) => holdMeeting(platform, company, agenda));
    });

    app.post(`${REGISTER}/:id/lawfirm/sent`, async (asked) => {
      const { reference, requestId } = await readFields(asked, { reference: textUpTo(80), requestId: text });
      return change(asked, requestId, (company) => sendPapers(database, company, reference));
    });

    app.put(`${REGISTER}/:id/identifiers`, async (asked) => {
      const codes = readCodes(await readFields(asked, { isin: text, cusip: text, commonCode: text, wkn: text }));
      const person = asked.get('person');
      if (companiesToReview(database, person).some(({ id }) => id === asked.req.param('id')))
        return review(asked, (one) => giveCodes(database, one, codes));
      return change(asked, '', (company) => giveCodes(database, company, codes));
    });

    /** Changes a company that waits for the reviewer who asks. */
    function review(asked: Asked, work: (company: Company) => unknown): Response {
      const person = asked.get('person');
      inOneStep(database, () => void work(reviewedCompany(database, person, asked.req.param('id')!)));
      return asked.json(corporateState(platform, person));
    }
    app.post(`${REGISTER}/:id/lawfirm/received`, (asked) =>
      review(asked, (company) => receivePapers(database, company, asked.get('person').name)),
    );
    app.post(`${REGISTER}/:id/lawfirm/returned`, async (asked) => {
      const { note } = await readFields(asked, { note: textUpTo(600) });
      return review(asked, (company) => returnPapers(database, company, note));
    });

    app.get(`${REGISTER}/:id/reports/:kind`, forGuests, (asked) => {
      // Whoever owns a part of a company reads its reports too.
      const company = readableCompany(asked, platform, (person, one) => person.id === one.owner || holdsShares(platform, person, one));
      const isSaved = asked.req.query('download') === '1';
      if (isSaved && !companyRecord(database, company).ready) refuse(409, 'Reports can be saved once the company is ready.');
      const { bytes, title } = reportPdf(database, company, asked.req.param('kind')) ?? refuse(404, 'There is no such report.');
      const name = encodeURIComponent(`${title} ${company.kept.data.issuer}.pdf`);
      return asked.body(bytes, 200, {
        'Content-Type': 'application/pdf',
        'Content-Disposition': `${isSaved ? 'attachment' : 'inline'}; filename*=UTF-8''${name}`,
        'Cache-Control': 'no-store',
      });
    });

    bookRoutes(app, platform, `${REGISTER}/:id`);
    payrollRoutes(app, platform, `${REGISTER}/:id`);
  },
  seed: seedCompanies,
  seedMuch: seedLongBooks,
};
