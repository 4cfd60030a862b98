// The example shop: Elena throws stoneware, and Anna helps her with the shop's pages.
import { readdirSync, readFileSync } from 'node:fs';
import { join } from 'node:path';
import type { ShopProduct } from '#shop-editor/rules/answers.ts';
import { inOneStep, run } from '../base/data/database.ts';
import { keepBytes } from '../base/files/kept-files.ts';
import type { Platform } from '../base/platform.ts';
import { examplePdf } from '../mail/examples/pdf.ts';
import { frontPage, tablePage } from './example-pages.ts';
import { OUTLINES } from './models/outlines.ts';
import { potModel } from './models/pot.ts';
import { modelPath } from './models/routes.ts';
import { addPage, setLive } from './pages.ts';
import { picturePath } from './repository.ts';

const SHOP = 'elena-rossi';
const PICTURES = join(import.meta.dirname, 'examples');

const nameOf = (file: string): string => {
  const words = file.replace('.webp', '').replaceAll('-', ' ');
  return words[0]!.toUpperCase() + words.slice(1);
};

const FOLDERS: Record<string, readonly string[]> = {
  Winter: ['moon-jar', 'jug-dusk-blue', 'bowl-burgundy', 'bottle-ink', 'beaker-midnight', 'round-vase-ink', 'vase-with-eucalyptus'],
  Table: ['cups-at-noon', 'cup-and-saucer', 'soup-bowl', 'dish-teal', 'table-for-two', 'bowl-teal', 'beaker-rose'],
  Workshop: ['workshop-shelf', 'stoneware-on-the-sill', 'three-bottles'],
};

const PRODUCTS: readonly [slug: string, name: string, euros: number, pictures: string[], variants?: string[]][] = [
  ['moon-jar', 'Moon jar', 180, ['moon-jar', 'workshop-shelf']],
  ['jug-dusk-blue', 'Jug, dusk blue', 96, ['jug-dusk-blue', 'table-for-two'], ['One litre', 'Two litres']],
  ['bowl-burgundy', 'Bowl, burgundy', 64, ['bowl-burgundy']],
  ['cup-and-saucer', 'Cup and saucer', 42, ['cup-and-saucer']],
  ['beaker-midnight', 'Beaker, midnight', 28, ['beaker-midnight', 'table-for-two']],
  ['soup-bowl', 'Soup bowl, honey', 46, ['soup-bowl']],
  ['bottle-sage', 'Bottle, sage', 88, ['bottle-sage', 'three-bottles']],
  ['jar-moss', 'Storage jar, moss', 74, ['jar-moss', 'jar-honey']],
];

/** What also stands on a turntable: its form and its glaze. */
const MODELS: Record<string, readonly [outline: keyof typeof OUTLINES, glaze: string]> = {
  'moon-jar': ['moon', '#e9e2d6'],
  'bowl-burgundy': ['bowl', '#8a2137'],
  'beaker-midnight': ['cup', '#33364a'],
  'soup-bowl': ['bowl', '#c08a35'],
  'bottle-sage': ['bottle', '#98a58c'],
  'jar-moss': ['jar', '#6b7d45'],
};

const DOCUMENTS: readonly [name: string, lines: string[]][] = [
  ['Caring for stoneware', ['Stoneware goes into the dishwasher and the oven.', 'Let it cool before you wash it: clay remembers a shock.']],
  ['Our clays and glazes', ['The clay comes from Westerwald, the ash from our own stove.', 'All glazes are free of lead and cadmium.']],
  ['Delivery and returns', ['Every piece travels in straw and paper.', 'What breaks on its way is thrown again, at no cost.']],
];

const leaflet = (title: string, lines: readonly string[]): Buffer =>
  examplePdf({
    texts: [
      { x: 56, y: 170, text: title, size: 24, bold: true },
      ...lines.map((text, index) => ({ x: 56, y: 220 + index * 22, text, size: 11 })),
      { x: 56, y: 780, text: 'Elena Rossi Ceramics', size: 9 },
    ],
    rules: [190, 764],
  });

export function seedShop(platform: Platform): void {
  const { database, settings } = platform;
  const pictures = readdirSync(PICTURES).map((file) => ({ file: file.replace('.webp', ''), bytes: readFileSync(join(PICTURES, file)) }));
  const digests = new Map(pictures.map(({ file, bytes }) => [file, keepBytes(settings, 'shop-pictures', bytes)]));
  const path = (file: string): string => picturePath(SHOP, file);
  inOneStep(database, () => {
    run(database, 'insert into shops values (?, ?, ?)', SHOP, 'Elena Rossi Ceramics', 'seller');
    for (const person of ['seller', 'member']) run(database, 'insert into shop_keepers values (?, ?)', SHOP, person);
    const folders = Object.entries(FOLDERS);
    folders.forEach(
      ([name], place) =>
        void run(database, 'insert into shop_folders values (?, ?, ?, ?, ?)', name.toLowerCase(), SHOP, name, 'own', place),
    );
    [...digests].forEach(([file, digest], place) => {
      const folder = folders.find(([, files]) => files.includes(file))?.[0].toLowerCase() ?? null;
      run(
        database,
        'insert into shop_pictures values (?, ?, ?, ?, ?, ?, ?)',
        file,
        SHOP,
        folder,
        nameOf(file),
        'image/webp',
        digest,
        place,
      );
    });
    DOCUMENTS.forEach(([name, lines], place) => {
      const digest = keepBytes(settings, 'shop-documents', leaflet(name, lines));
      const id = name.toLowerCase().replaceAll(' ', '-');
      const values = [id, SHOP, null, `${name}.pdf`, 'application/pdf', digest, '', lines[0]!, place, '.pdf'];
      run(database, 'insert into shop_documents values (?, ?, ?, ?, ?, ?, ?, ?, ?, ?)', ...values);
    });
    PRODUCTS.forEach(([slug, name, price, files, variants = []], place) => {
      const product: ShopProduct = {
        slug,
        name,
        images: files.map(path),
        price,
        currency: 'EUR',
        model: MODELS[slug]
          ? modelPath(SHOP, keepBytes(settings, 'shop-models', potModel(OUTLINES[MODELS[slug][0]], MODELS[slug][1])))
          : '',
        documents: ['Caring for stoneware'],
        variants: variants.map((variant, index) => ({ id: `${slug}-${index + 1}`, name: variant, available: index > 0 })),
      };
      run(database, 'insert into shop_products values (?, ?, ?, ?)', SHOP, slug, place, JSON.stringify(product));
    });
    run(database, 'insert into shop_carousels values (?, ?, 0, ?, ?)', 'winter', SHOP, 'The winter table', path('table-for-two'));

    run(
      database,
      "insert into shop_pages (shop, slug, name, draft, draft_at) values (?, '', 'Front page', ?, ?)",
      SHOP,
      JSON.stringify(frontPage(path)),
      new Date().toISOString(),
    );
    addPage(database, SHOP, 'Table', tablePage(path));
    for (const slug of ['', 'table']) setLive(database, SHOP, slug, true);
  });
}
