// A seller's shop: the editor of its pages with what it asks for, and the shop as visitors see it.
import type { PressCard } from '#press/rules/articles.ts';
import { webImageUrl } from '#press/rules/web-image.ts';
import type { ShopEditorState } from '#shop-editor/rules/answers.ts';
import { row } from '../base/data/database.ts';
import { whenUnnamed } from '../base/files/unnamed-files.ts';
import { forGuests } from '../base/people/access.ts';
import { whenSomebodyGoes } from '../base/people/farewells.ts';
import { signedIn } from '../base/people/sessions.ts';
import type { Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { flag, list, optional, readFields, textUpTo } from '../base/requests/fields.ts';
import { once } from '../base/requests/once.ts';
import { recordChanges } from '../base/requests/record-changes.ts';
import { page } from '../base/site/pages.ts';
import { answerPicture, dropPictures } from '../files/pictures.ts';
import { latestArticles } from '../press/articles.ts';
import { assistantRoutes } from './assistant/routes.ts';
import { editorApi, editorConfig } from './config.ts';
import { DOCUMENTS, keptForGood } from './documents.ts';
import { ARTICLES_BELOW } from './live/below.ts';
import { livePageRoutes } from './live/routes.ts';
import { modelRoutes } from './models/routes.ts';
import { shopPage } from './page-fields.ts';
import { addPage, changePage, pageEntries, removePage, savedPage, savePage, setLive } from './pages.ts';
import { bareEarlierPictures } from './pictures.ts';
import { keptPicture, shopLists } from './repository.ts';
import { repositoryRoutes } from './repository-routes.ts';
import { seedShop } from './seed.ts';
import { closeShopOf, ownShop, shopsOf } from './shops.ts';
import { shopTables } from './tables.ts';

const API = editorApi(':shop').replace('%3A', ':');
const pageName = textUpTo(60);
/** Far more than anybody makes without hearing an answer. Each is written down, and everybody waits meanwhile. */
const MOST_PRESSES = 100;

export const shops: Subsystem = {
  name: 'shops',
  tables: shopTables,
  routes(app, platform) {
    const { database } = platform;
    void bareEarlierPictures(platform);
    whenSomebodyGoes(database, { goes: (person) => void closeShopOf(database, person) });
    for (const [kind, named] of [
      ['shop-pictures', 'shop_pictures where digest'],
      [DOCUMENTS, 'shop_documents where digest'],
      ['shop-covers', 'shop_documents where cover'],
    ] as const)
      whenUnnamed(
        platform,
        kind,
        (digest) => !!row(database, `select 1 from ${named} = ?`, digest),
        (digest) => dropPictures(platform.settings, kind, digest),
      );

    app.get('/my-shop', forGuests, (asked, next) => {
      const person = signedIn(asked, platform, 'member');
      if (!person) return asked.redirect('/register?next=%2Fmy-shop#login');
      const [shop] = shopsOf(database, person.id);
      if (!shop) return next();
      return asked.redirect(`/marketplace/shop-editor/${encodeURIComponent(shop.id)}${new URL(asked.req.url).search}`);
    });
    app.get('/marketplace/shop-editor/:shop', (asked) => {
      const shops = shopsOf(database, asked.get('person').id);
      const shop = shops.find(({ id }) => id === asked.req.param('shop'));
      if (!shop) return asked.notFound();
      const config = JSON.stringify(editorConfig(shop, shops)).replaceAll('<', '\\u003c');
      return page(asked, platform, 'shop-editor', {
        words: { shop: shop.name },
        part: `<script type="application/json" id="peConfig">${config}</script>`,
      });
    });

    app.get(API, (asked) => {
      const shop = ownShop(asked, platform);
      const saved = savedPage(database, shop.id, asked.req.query('page') ?? '');
      const isAlone = asked.req.query('only') === 'page';
      const lists = isAlone ? { pages: pageEntries(database, shop.id) } : shopLists(database, shop.id);
      return asked.json({ ...saved, ...lists } satisfies ShopEditorState);
    });
    app.put(API, async (asked) => {
      const shop = ownShop(asked, platform);
      const save = await readFields(asked, { page: optional(shopPage), changes: optional(recordChanges) });
      return asked.json(savePage(database, shop.id, asked.req.query('page') ?? '', save));
    });
    app.post(`${API}/live`, async (asked) => {
      const shop = ownShop(asked, platform);
      const slug = asked.req.query('page') ?? '';
      const wanted = { live: flag, page: optional(shopPage), requestId: textUpTo(80), instead: list(textUpTo(80), MOST_PRESSES) };
      const { live, page: seen, requestId, instead } = await readFields(asked, wanted);
      // Whoever pressed "Take offline" last stays so, though an earlier press is still on its way.
      for (const earlier of instead) once(asked, platform, earlier, () => undefined);
      once(asked, platform, requestId, () => setLive(database, shop.id, slug, live, seen));
      return asked.json(savedPage(database, shop.id, slug));
    });

    app.post(`${API}/pages`, async (asked) => {
      const shop = ownShop(asked, platform);
      const { name, requestId } = await readFields(asked, { name: pageName, requestId: textUpTo(80) });
      const made = once(asked, platform, requestId, () => addPage(database, shop.id, name.trim() || refuse(400, 'Give the page a name')));
      return asked.json({ pages: pageEntries(database, shop.id), made });
    });
    app.put(`${API}/pages/:slug`, async (asked) => {
      const shop = ownShop(asked, platform);
      const { name, extra } = await readFields(asked, { name: optional(pageName), extra: optional(flag) });
      changePage(database, shop.id, asked.req.param('slug'), { name: name?.trim(), extra });
      return asked.json({ pages: pageEntries(database, shop.id) });
    });
    app.delete(`${API}/pages/:slug`, (asked) => {
      const shop = ownShop(asked, platform);
      removePage(database, shop.id, asked.req.param('slug'));
      return asked.json({ pages: pageEntries(database, shop.id) });
    });

    app.get(`${API}/below`, (asked) => {
      const articles = latestArticles(database, ARTICLES_BELOW);
      const press = articles.map(
        ({ image, headline, publishedAt }): PressCard => ({ picture: image && webImageUrl(image, 320), headline, at: publishedAt }),
      );
      return asked.json({ press });
    });

    app.get('/marketplace/shop/asset/:shop/pictures/:id', forGuests, async (asked) => {
      const picture = keptPicture(database, asked.req.param('shop'), asked.req.param('id'));
      if (!picture) return asked.notFound();
      return keptForGood(await answerPicture(asked, platform, 'shop-pictures', picture));
    });
    repositoryRoutes(app, platform, API);
    assistantRoutes(app, platform, API);
    livePageRoutes(app, platform);
    modelRoutes(app, platform);
  },
  seed: seedShop,
};
