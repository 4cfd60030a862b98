import { expect, test } from 'vitest';
import { businessVcard, cardFileName } from './business-vcard.ts';

test('a business card names its person, with what the own contact knows', () => {
  const own = {
    organization: 'Berg, Sons; Co',
    phones: [{ label: 'mobile' as const, value: '+43 660 1' }],
    companyWebsite: 'berg.example',
  };
  expect(businessVcard('Anna Maria Berg', 'anna@x.example', own)).toBe(
    [
      'BEGIN:VCARD',
      'VERSION:3.0',
      'N:Berg;Anna Maria;;;',
      'FN:Anna Maria Berg',
      'ORG:Berg\\, Sons\\; Co',
      'EMAIL;TYPE=INTERNET,WORK:anna@x.example',
      'TEL;TYPE=CELL:+43 660 1',
      'URL:berg.example',
      'END:VCARD',
      '',
    ].join('\r\n'),
  );
  expect(businessVcard('Anna', '')).toContain('N:;Anna;;;\r\nFN:Anna\r\nEND');
});

test.each([
  ['Anna / Berg: "Wien"', 'Anna  Berg Wien.gif'],
  ['/:*', 'Business card.gif'],
  ['', 'Business card.gif'],
])('the file of the card %j is %j', (name, file) => expect(cardFileName(name, 'gif')).toBe(file));
