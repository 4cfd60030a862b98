// What Anna keeps in her folders, and the documents filed by her and others.
import { inOneStep, run } from '../base/data/database.ts';
import { keepBytes } from '../base/files/kept-files.ts';
import type { Platform } from '../base/platform.ts';
import { film, paper, photo, textFile } from '../mail/examples/files.ts';
import type { NewAttachment } from '../mail/store.ts';
import { fileDocument, shareDocument } from './documents.ts';
import { addFile, addFolder, CLOUD, expectUpload, tagItem } from './folders.ts';
import { sharePicture } from './shared-pictures.ts';

const document = (name: string): NewAttachment => paper(name, 'Harbour Tower', ['An example, for a first look at what is kept here.'], []);

const OFFICE = 'application/vnd.openxmlformats-officedocument';

const FILES: Record<string, () => NewAttachment[]> = {
  '': () => [
    {
      ...textFile('Rent overview 2027.csv', 'Floor,Tenant,Rent\n12,Kanzlei Hohenwarter,4800\n13,,5200\n14,Berg & Partner,6100\n'),
      contentType: 'text/csv',
    },
    document('अनुबंध 2026.pdf'),
    document('請求書 12月.pdf'),
  ],
  'Contracts 2026': () => [document('Lease, fourteenth floor.pdf')],
  'Harbour Tower': () => [
    document('Grundstücksverkehrsgenehmigung Hafenturm Südseite final.pdf'),
    { ...film(), name: 'Walk-through.webm' },
    { ...textFile('Übergabe.docx', 'An example without content.'), contentType: `${OFFICE}.wordprocessingml.document` },
  ],
  'Harbour Tower/Minutes': () => [
    textFile('21 December.txt', 'Present: Anna, Jonas, Marta.\n\nThe windows are in. The lift follows in January.\n'),
  ],
  'Harbour Tower/Photographs': () => [
    photo('vienna-dusk', 'East.jpg'),
    photo('reading-room', 'Light at ten.jpg'),
    photo('tower-site', 'North.jpg'),
    photo('hall-evening', 'South.jpg'),
    photo('mountain-lake', 'Вид с террасы.jpg'),
    photo('vienna-dusk', 'الواجهة الشرقية.jpg'),
    photo('hall-evening', '窓からの眺め.jpg'),
  ],
  'Harbour Tower/Plans': () => [],
  Letters: () => [],
  'Winter table': () => [photo('red-coupe', 'The way there.jpg')],
  Φωτογραφίες: () => [],
  Документы: () => [],
  'عقود الإيجار': () => [],
  契約書: () => [],
};

export function seedFiles(platform: Platform): void {
  for (const [folder, files] of Object.entries(FILES)) {
    if (folder) addFolder(platform, 'member', folder);
    for (const file of files()) keep(platform, 'member', folder, file);
  }
  tagItem(platform, 'member', 'Harbour Tower/Photographs/Light at ten.jpg', ['fourteenth floor', 'light']);
  seedDocuments(platform);
  sharePicture(platform, 'mountain-lake', photo('mountain-lake', 'Mountain lake.jpg'));
  run(
    platform.database,
    `insert into drive_devices values ('example', 'member', '', 'folder', 'C:\\Users\\Anna\\Harbour Tower', 'Office computer', 'In step', 214, ?)`,
    new Date().toISOString(),
  );
}

function keep(platform: Platform, mailbox: string, folder: string, { name, contentType, bytes }: NewAttachment): void {
  const digest = keepBytes(platform.settings, CLOUD, bytes);
  const upload = expectUpload(platform, mailbox, { folder, name, type: contentType });
  addFile(platform, upload, { digest, size: bytes.length, keep() {}, drop() {} });
}

function seedDocuments(platform: Platform): void {
  const shared = { categoryCode: 'CA-009', country: 'AT', reason: 'Filed with the project' };
  const add = (mailbox: string, editor: string, project: [code: string, name: string], file: NewAttachment, isMuseum = false): string =>
    fileDocument(platform, {
      ...shared,
      mailbox,
      editor,
      projectCode: project[0],
      projectName: project[1],
      fileName: file.name,
      contentType: file.contentType,
      bytes: file.bytes,
      repository: isMuseum ? 'museum' : 'private',
    });
  const tower: [string, string] = ['HT-2026', 'Harbour Tower'];
  add('member', 'Anna Berg', tower, document('Offer for the lift.pdf'));
  shareDocument(platform, add('member', 'Anna Berg', tower, photo('tower-site', 'The site in December.jpg')), ['second']);
  shareDocument(platform, add('third', 'Marta Keller', tower, document('Lease, draft 3.pdf')), ['member']);
  add('admin', 'Pavel Novák', tower, document('Opening night, guests.pdf'));
  add('admin', 'Pavel Novák', ['MU-1', 'Museum'], photo('hall-evening', 'The hall in the evening.jpg'), true);
}

/** One folder with ten thousand files. */
export function seedManyFiles(platform: Platform): void {
  inOneStep(platform.database, () => {
    const folder = addFolder(platform, 'member', 'Archive of many years');
    const { folder: parent } = expectUpload(platform, 'member', { folder, name: 'all', type: '' });
    const digest = keepBytes(platform.settings, CLOUD, Buffer.from('An example.'));
    for (let number = 1; number <= 10_000; number += 1) {
      const name = `${['Invoice', 'Letter', 'Minutes', 'Plan'][number % 4]} ${number}.${number % 3 ? 'pdf' : 'txt'}`;
      const at = new Date(Date.UTC(2016, 0, 1) + number * 30_000_000).toISOString();
      run(
        platform.database,
        `insert into cloud_items (mailbox, parent, name, kind, size, digest, content_type, created_at, modified_at, words) values ('member', ?, ?, 'file', 11, ?, ?, ?, ?, ?)`,
        parent,
        name,
        digest,
        number % 3 ? 'application/pdf' : 'text/plain',
        at,
        at,
        name.toLowerCase(),
      );
    }
  });
}
