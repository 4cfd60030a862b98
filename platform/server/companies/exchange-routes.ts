// What a company has at the exchange: its account, the assets that it holds, and the debt and contracts that it issues.
import type { CompanyFutures } from '#company/rules/futures.ts';
import { STEP } from '#company/rules/records.ts';
import type { App, Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { flag, list, oneOf, readFields, text, textUpTo } from '../base/requests/fields.ts';
import { once } from '../base/requests/once.ts';
import { submitListing } from '../exchange/listings.ts';
import { answerRegister, askedCompany, changeAsked, madeOnce, REGISTER } from './asked.ts';
import { postValuation, registerValuation, reviewValuation, sendPostings } from './assets.ts';
import { changeDebt, issueDebt } from './debt.ts';
import { lookAtAccount } from './exchange-account.ts';
import { changeContract, closeMonth, defineContract, futuresOf, ownContract } from './futures.ts';
import { reviewedCompany } from './review.ts';
import { companyRecord } from './state.ts';
import { type Company, companyById } from './store.ts';

export function exchangeRoutes(app: App, platform: Platform): void {
  const { database } = platform;
  const requestId = textUpTo(80);
  const requireData = (company: Company): void => {
    if (!companyRecord(database, company).steps[STEP.data]?.done) refuse(409, 'First save the company’s data.');
  };

  app.post(`${REGISTER}/:id/account`, async (asked) => {
    const { accept, ...sent } = await readFields(asked, { accept: flag, requestId });
    return changeAsked(asked, platform, sent.requestId, (company) => {
      requireData(company);
      lookAtAccount(database, asked.get('person'), company, accept);
    });
  });

  app.post(`${REGISTER}/:id/assets`, async (asked) => {
    const { requestId: id, ...typed } = await readFields(asked, {
      documentId: text,
      kind: text,
      instrumentId: textUpTo(40),
      issuer: textUpTo(160),
      series: textUpTo(40),
      currency: text,
      faceValue: textUpTo(40),
      carryingValue: textUpTo(40),
      asOf: text,
      maturity: text,
      restrictions: textUpTo(600),
      liabilityCreditor: textUpTo(160),
      liabilityAmount: textUpTo(40),
      requestId,
    });
    return changeAsked(asked, platform, id, (company) => registerValuation(database, company, typed));
  });
  app.post(`${REGISTER}/:id/assets/sync`, async (asked) => {
    const sent = await readFields(asked, { requestId });
    return changeAsked(asked, platform, sent.requestId, (company) => sendPostings(database, company));
  });
  const valuation = `${REGISTER}/:id/assets/:asset/valuations/:valuation`;
  const place = (asked: Asked) => ({ asset: asked.req.param('asset')!, valuation: asked.req.param('valuation')! });
  app.post(`${valuation}/post`, async (asked) => {
    const sent = await readFields(asked, { requestId });
    return changeAsked(asked, platform, sent.requestId, (company) => postValuation(database, company, place(asked)));
  });
  app.post(`${valuation}/review`, async (asked) => {
    const { requestId: id, ...decision } = await readFields(asked, { approve: flag, note: textUpTo(600), requestId });
    once(asked, platform, id, () =>
      reviewValuation(
        database,
        reviewedCompany(database, asked.get('person'), asked.req.param('id')!, { valuations: true }),
        place(asked),
        decision,
      ),
    );
    return answerRegister(asked, platform);
  });

  app.post(`${REGISTER}/:id/debt`, async (asked) => {
    const { requestId: id, ...typed } = await readFields(asked, {
      kind: oneOf('bond', 'note'),
      amount: textUpTo(40),
      denomination: textUpTo(40),
      coupon: textUpTo(40),
      frequency: oneOf('1', '2', '4', '12'),
      maturity: text,
      price: textUpTo(40),
      useOfProceeds: textUpTo(2000),
      requestId,
    });
    const [person, company] = [asked.get('person'), askedCompany(asked, platform)];
    requireData(company);
    const make = (): string => issueDebt(database, person, company, typed);
    madeOnce(asked, platform, id, make, (made) => changeDebt(database, person, company, made, typed));
    return answerRegister(asked, platform);
  });

  const contract = {
    commodity: textUpTo(60),
    unit: text,
    size: textUpTo(40),
    tick: textUpTo(40),
    reference: textUpTo(40),
    margin: textUpTo(40),
    settlement: oneOf('physical', 'cash'),
    location: textUpTo(120),
    quality: textUpTo(300),
    months: list(text),
    requestId,
  };
  const futures = (asked: Asked, company: Company): Response => asked.json(futuresOf(database, company) satisfies CompanyFutures);
  app.get(`${REGISTER}/:id/futures`, (asked) => futures(asked, askedCompany(asked, platform)));
  app.post(`${REGISTER}/:id/futures`, async (asked) => {
    const { requestId: id, ...typed } = await readFields(asked, contract);
    const [person, company] = [asked.get('person'), askedCompany(asked, platform)];
    requireData(company);
    const make = (): string => defineContract(database, person, company, typed);
    madeOnce(asked, platform, id, make, (made) => changeContract(database, person, made, typed));
    return futures(asked, company);
  });

  const CONTRACT = '/marketplace/api/xchg/futures/contracts/:id';
  /** Changes the contract that is asked for, and answers with all of its company. */
  function change(asked: Asked, id: string, work: (contractId: string) => void): Response {
    const person = asked.get('person');
    const contractId = asked.req.param('id')!;
    const { company } = ownContract(database, person, contractId).future;
    once(asked, platform, id, () => work(contractId));
    return futures(asked, companyById(database, company)!);
  }
  app.put(CONTRACT, async (asked) => {
    const { requestId: id, ...typed } = await readFields(asked, contract);
    return change(asked, id, (contractId) => changeContract(database, asked.get('person'), contractId, typed));
  });
  app.post(`${CONTRACT}/submit`, async (asked) => {
    const sent = await readFields(asked, { requestId });
    return change(asked, sent.requestId, (id) =>
      submitListing(database, ownContract(database, asked.get('person'), id).listing, asked.get('person')),
    );
  });
  for (const way of ['settle', 'expire'] as const)
    app.post(`${CONTRACT}/${way}`, async (asked) => {
      const { month, ...sent } = await readFields(asked, { month: text, requestId });
      return change(asked, sent.requestId, (id) => closeMonth(database, asked.get('person'), id, month, way));
    });
}
