// An example company at the end of its way: accepted by the law firm, with certificates, and ready for the exchange.
import { randomUUID } from 'node:crypto';
import { FILING, PROOF, RESOLUTION } from '#company/rules/records.ts';
import type { Platform } from '../../base/platform.ts';
import { EXAMPLE_PEOPLE } from '../../identity/identity.ts';
import { BOARD, writeFormation, ZONE } from '../board.ts';
import { paperPdf } from '../books/paper-pdf.ts';
import { keepDocument } from '../documents.ts';
import { sellProject, writeProject } from '../project.ts';
import { openFeeAccount } from '../road/fees.ts';
import { LAW_FIRM } from '../state.ts';
import { addCompany, companyById } from '../store.ts';

const DAY = 86_400_000;
const daysAgo = (days: number): string => new Date(Date.now() - days * DAY).toISOString();

export function seedRegister(platform: Platform): void {
  const { database } = platform;
  const [anna, , marta, pavel] = EXAMPLE_PEOPLE;
  openFeeAccount(database, pavel!.id);
  const holder = (name: string, email: string, address: string, shares: string) => ({ id: randomUUID(), name, email, address, shares });
  const id = addCompany(database, anna!.id, {
    symbol: 'ORBT',
    data: {
      issuer: 'Ostrelund Robotics',
      issuerShort: 'Ostrelund',
      legalForm: 'Public limited company (PLC)',
      institutionType: 'Limited company',
      institutionStatus: 'Active',
      companyNumber: 'ZL-2025-0208',
      street: ZONE.address,
      postalCode: ZONE.postalCode,
      city: ZONE.city,
      domicile: 'AT',
      email: 'office@ostrelund.example',
      currency: 'CHF',
      shares: '1000000',
      nominal: '0.10',
      shareType: 'Ordinary shares',
      isic: '28',
      description: 'Robots that load and unload ships without anybody having to enter the hold.',
    },
    holders: [
      holder(anna!.name, anna!.email, 'Lindengasse 14, 1070 Vienna, Austria', '600000'),
      holder(marta!.name, marta!.email, 'Donaulände 7, 4020 Linz, Austria', '250000'),
      holder('Quillmark Paper', 'office@quillmark.example', 'Mill Lane 8, LS1 4AP Leeds, United Kingdom', '150000'),
    ],
    splits: [{ from: '100000', to: '1000000', nominalBefore: '1.00', nominalAfter: '0.10', at: daysAgo(90) }],
    board: BOARD,
    formation: { zone: ZONE.name },
    lawfirm: { sentAt: daysAgo(45), reference: 'HC 4471 0208', receivedAt: daysAgo(41), receivedBy: LAW_FIRM },
  });
  const company = () => companyById(database, id)!;
  const paper = (kind: string, name: string, words: string, days: number): void => {
    const content = paperPdf(name, 'Ostrelund Robotics', [{ text: words }]);
    keepDocument(platform, id, { kind, name: `${name}.pdf`, content }, Date.now() - days * DAY);
  };
  writeFormation(platform, company());
  paper(FILING, 'Confirmation of the conversion', '100,000 shares became 1,000,000 shares.', 80);
  paper(RESOLUTION, 'Notarised resolution', 'The shareholders convert the shares of the company.', 60);
  paper(PROOF, 'Patent AT 528 114', 'A gripper that feels the weight of what it lifts.', 50);
  writeProject(
    platform,
    company(),
    'A robot stands on the quay and reaches into the hold.\n\nIt feels the weight of what it lifts, and sets it down without a shock.',
  );
  sellProject(platform, company(), { title: 'Quay robot', value: '480000', declaration: true });
}
