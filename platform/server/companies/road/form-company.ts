// Forms a company from an application whose fees are paid. Until then there is none, and afterwards there is one, however often it is asked.
import type { CompanyApplication } from '#company/rules/records.ts';
import type { Platform } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { BOARD } from '../board.ts';
import { writeProject } from '../project.ts';
import { addCompany, companyById } from '../store.ts';
import { changeApplication } from './applications.ts';

/** Gives the company's id. `words` are those of the project that it is formed for. */
export function formCompany(platform: Platform, owner: string, application: CompanyApplication, words: string, day: string): string {
  const { database } = platform;
  const { status, companyId, companyNumber, data, capital, holders, email, no, zone } = application;
  if (status === 'formed') return companyId!;
  if (status !== 'paid') refuse(409, 'The company is formed once its fees are paid');
  const id = addCompany(
    database,
    owner,
    {
      data: {
        ...data,
        ...capital,
        companyNumber,
        institutionType: 'Limited company',
        institutionStatus: 'Active',
        founded: day,
        street: zone.address,
        postalCode: zone.postalCode,
        city: zone.city,
        domicile: 'AT',
        email: email.address,
      },
      holders,
      board: BOARD,
      formation: { zone: zone.name, name: data.issuer },
    },
    { no: Number(no.replace(/\D/g, '')) },
  );
  writeProject(platform, companyById(database, id)!, words);
  changeApplication(database, application, { status: 'formed', companyId: id, formedAt: new Date().toISOString() });
  return id;
}
