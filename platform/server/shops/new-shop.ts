// The shop of somebody who has chosen a plan: empty, until they lay out its pages.
import { emptyPage } from '#shop-editor/rules/record.ts';
import { type Database, inOneStep, row, rows, run } from '../base/data/database.ts';
import { requireFreeName } from '../base/people/house-names.ts';
import type { Person } from '../base/people/sessions.ts';
import { freeSlug } from './pages.ts';

/** Opens a shop for whoever has none of their own. */
export function openShop(database: Database, { id: person, isAdmin }: Person, name: string): void {
  inOneStep(database, () => {
    if (row(database, 'select 1 from shops where owner = ?', person)) return;
    if (!isAdmin) requireFreeName(name);
    const taken = new Set(rows<{ id: string }>(database, 'select id from shops').map(({ id }) => id));
    const id = freeSlug(taken, name, 'shop');
    run(database, 'insert into shops (id, name, owner) values (?, ?, ?)', id, name, person);
    run(database, 'insert into shop_keepers values (?, ?)', id, person);
    const values = [id, JSON.stringify(emptyPage()), new Date().toISOString()];
    run(database, "insert into shop_pages (shop, slug, name, draft, draft_at) values (?, '', 'Front page', ?, ?)", ...values);
  });
}
