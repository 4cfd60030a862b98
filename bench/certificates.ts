// Twenty certificates, filled and drawn as pictures, beside the time that encoding those pictures takes by itself.
import sharp from 'sharp';
import type { CompanyApplication } from '#company/rules/records.ts';
import { ZONE } from '../platform/server/companies/board.ts';
import { sampleStock, stockSheets } from '../platform/server/company-register/application-papers.ts';
import { LOOKS } from '../platform/server/company-register/artwork/paper.ts';
import { certificatePicture } from '../platform/server/company-register/artwork/pictures.ts';
import type { Comparison } from './timing.ts';

const COUNT = 20;
const WIDTH = 2828;

export async function certificates(): Promise<Comparison> {
  const holders = Array.from({ length: COUNT }, (_, place) => ({
    id: String(place),
    name: `Example Shareholder ${place}`,
    email: '',
    address: '',
    shares: '5000',
  }));
  const application = {
    no: 'CR-000208',
    companyNumber: 'ENF-SBX-000208',
    data: { issuer: 'Ostrelund Robotics', legalForm: 'Public limited company (PLC)', isic: '28', issuerShort: '', description: '' },
    capital: { currency: 'CHF', shares: '100000', nominal: '1.00', shareType: 'Ordinary shares' },
    applicant: { name: 'Anna Berg' },
    savedAt: '2026-12-01T10:00:00Z',
    zone: ZONE,
    holders,
  } as unknown as CompanyApplication;
  const draw = async (place: number): Promise<Uint8Array> => {
    const [{ paper, words }] = stockSheets(sampleStock(application, place)!, LOOKS.wine, true);
    return certificatePicture(paper, words, WIDTH);
  };
  // Paper and typefaces are made once, whoever comes first.
  const { data, info } = await sharp(await draw(0))
    .raw()
    .toBuffer({ resolveWithObject: true });
  const timeOf = async (work: (place: number) => Promise<unknown>): Promise<number> => {
    const began = performance.now();
    for (let place = 0; place < COUNT; place += 1) await work(place);
    return performance.now() - began;
  };
  const ours = await timeOf(draw);
  const yardstick = await timeOf(() => sharp(data, { raw: info }).jpeg({ quality: 86 }).toBuffer());
  return { name: 'twenty certificates, drawn for print', ours, yardstick, against: 'encoding them alone' };
}
