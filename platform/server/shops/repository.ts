// What a shop has to show: its products, its pictures and documents with their folders.
import type {
  RepositoryDocument,
  RepositoryFolder,
  RepositoryPicture,
  ShopCarousel,
  ShopLists,
  ShopProduct,
} from '#shop-editor/rules/answers.ts';
import { type Database, row, rows } from '../base/data/database.ts';
import { pageEntries } from './pages.ts';

export const picturePath = (shop: string, id: string): string => `/marketplace/shop/asset/${encodeURIComponent(shop)}/pictures/${id}`;

const within = (folder: string | null): string[] => (folder ? [folder] : []);

export const products = (database: Database, shop: string): ShopProduct[] =>
  rows<{ product: string }>(database, 'select product from shop_products where shop = ? order by place', shop).map(
    ({ product }) => JSON.parse(product) as ShopProduct,
  );

export const carousels = (database: Database, shop: string): ShopCarousel[] =>
  rows<ShopCarousel>(database, 'select id, title, picture from shop_carousels where shop = ? order by place', shop);

export const pictures = (database: Database, shop: string): RepositoryPicture[] =>
  rows<{ id: string; name: string; folder: string | null }>(
    database,
    'select id, name, folder from shop_pictures where shop = ? order by place desc',
    shop,
  ).map(({ id, name, folder }) => ({ path: picturePath(shop, id), name, folders: within(folder) }));

export const documents = (database: Database, shop: string): RepositoryDocument[] =>
  rows<{ id: string; name: string; folder: string | null; type: string; cover: string; excerpt: string; ending: string }>(
    database,
    'select id, name, folder, type, cover, excerpt, ending from shop_documents where shop = ? order by place desc',
    shop,
  ).map(({ id, name, folder, type, cover, excerpt, ending }) => ({
    id,
    name,
    folders: within(folder),
    cover,
    pdf: type === 'application/pdf',
    ...(excerpt && { excerpt }),
    ...(ending && { ending }),
  }));

const folders = (database: Database, shop: string): RepositoryFolder[] =>
  rows<RepositoryFolder>(database, 'select id, name, kind from shop_folders where shop = ? order by place', shop);

export const shopLists = (database: Database, shop: string): ShopLists => ({
  repository: products(database, shop),
  carousels: carousels(database, shop),
  pictures: pictures(database, shop),
  documents: documents(database, shop),
  folders: folders(database, shop),
  pages: pageEntries(database, shop),
});

interface KeptShopFile {
  name: string;
  type: string;
  digest: string;
}
export const keptPicture = (database: Database, shop: string, id: string): KeptShopFile | undefined =>
  row<KeptShopFile>(database, 'select name, type, digest from shop_pictures where shop = ? and id = ?', shop, id);
