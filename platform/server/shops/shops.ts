// The shops of the city and who looks after them.
import { type Database, row, rows, run } from '../base/data/database.ts';
import type { Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';

export interface Shop {
  id: string;
  name: string;
}

export const shopById = (database: Database, id: string): Shop | undefined =>
  row<Shop>(database, 'select id, name from shops where id = ?', id);

/** Whatever a person looks after, their own shop first. */
export const shopsOf = (database: Database, person: string): Shop[] =>
  rows<Shop>(
    database,
    'select id, name from shops join shop_keepers on shop = id where person = ? order by owner = person desc, shops.rowid',
    person,
  );

/** The shops whose front page visitors see, the oldest first. */
export const openShops = (database: Database, most: number): Shop[] =>
  rows<Shop>(
    database,
    "select id, shops.name from shops join shop_pages on shop = id where slug = '' and live is not null order by shops.rowid limit ?",
    most,
  );

/** With its pages, pictures and documents, whoever else looks after it. */
export const closeShopOf = (database: Database, person: string): number => run(database, 'delete from shops where owner = ?', person);

export const isKeeper = (database: Database, shop: string, person: string): boolean =>
  !!row(database, 'select 1 from shop_keepers where shop = ? and person = ?', shop, person);

/** The shop that a request of the editor is about. To anybody else it is not there. */
export function ownShop(asked: Asked, { database }: Platform): Shop {
  const id = asked.req.param('shop') ?? '';
  const shop = isKeeper(database, id, asked.get('person').id) ? shopById(database, id) : undefined;
  return shop ?? refuse(404, 'This shop is not there');
}
