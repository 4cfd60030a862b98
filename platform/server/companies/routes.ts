// The corporate register: a member's companies. Each call that changes one answers with the whole register as the member sees it.
import { wholeNumber } from '#company/rules/numbers.ts';
import type { CompanyHolder } from '#company/rules/records.ts';
import { inOneStep } from '../base/database.ts';
import { anything, list, readFields, record, text, textUpTo } from '../base/fields.ts';
import { once } from '../base/once.ts';
import type { Asked, Platform, Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { readData, requireData } from './data-form.ts';
import { corporateState, isRegistered, sharesHeld } from './state.ts';
import { addCompany, changeCompany, companyTables, type Kept, ownCompany } from './store.ts';

const REGISTER = '/marketplace/api/corporate';

const draft = {
  data: anything,
  holders: list(record({ id: text, name: textUpTo(120), email: textUpTo(254), address: textUpTo(400), shares: textUpTo(40) })),
  requestId: text,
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
  tables: companyTables,
  routes(app, platform) {
    const { database } = platform;

    app.get(REGISTER, (asked) => asked.json(corporateState(platform, asked.get('person'))));

    app.post(REGISTER, async (asked) => {
      const owner = requireRegistered(asked, platform);
      const { requestId, ...sent } = await readFields(asked, draft);
      const created = once(asked, platform, requestId, () =>
        addCompany(database, owner, withDraft({ data: {}, splits: [], lawfirm: {} }, sent)),
      );
      return asked.json(corporateState(platform, asked.get('person'), { created }));
    });

    app.put(`${REGISTER}/:id`, async (asked) => {
      const owner = requireRegistered(asked, platform);
      const sent = await readFields(asked, draft);
      inOneStep(database, () => {
        const { id, kept } = ownCompany(database, owner, asked.req.param('id'));
        changeCompany(database, id, withDraft(kept, sent));
      });
      return asked.json(corporateState(platform, asked.get('person')));
    });
  },
};
