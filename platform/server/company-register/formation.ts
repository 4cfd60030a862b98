// Forms a company from an application whose fees are paid. Until then there is none, and afterwards there is one, however often it is asked.
import type { CompanyApplication } from '#company/rules/records.ts';
import type { Database } from '../base/database.ts';
import { refuse } from '../base/refusal.ts';
import { BOARD } from '../companies/formation.ts';
import { addCompany } from '../companies/store.ts';
import { changeApplication } from './applications.ts';

/** Gives the company's id. */
export function formCompany(database: Database, owner: string, application: CompanyApplication): string {
  const { status, companyId, data, capital, holders, email, no, zone } = application;
  if (status === 'formed') return companyId!;
  if (status !== 'paid') refuse(409, 'The company is formed once its fees are paid');
  const id = addCompany(
    database,
    owner,
    {
      data: { ...data, ...capital, institutionType: 'Limited company', institutionStatus: 'Active', domicile: 'AT', email: email.address },
      holders,
      board: BOARD,
      formation: { zone: zone.name },
    },
    { no: Number(no.replace(/\D/g, '')) },
  );
  changeApplication(database, application, { status: 'formed', companyId: id, formedAt: new Date().toISOString() });
  return id;
}
