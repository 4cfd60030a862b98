// The shop as its visitors see it.
import { shownPicture } from '#shop-editor/rules/content.ts';
import type { ShopPageDraft } from '#shop-editor/rules/record.ts';
import { answerFile, keptFile } from '../../base/files/kept-files.ts';
import { forGuests } from '../../base/people/access.ts';
import { signedIn } from '../../base/people/sessions.ts';
import type { App, Asked, Platform } from '../../base/platform.ts';
import { page } from '../../base/site/pages.ts';
import { answerCover, answerPreview, asDownload, DOCUMENTS, ownDocument } from '../documents.ts';
import { livePage, livePages, liveSlugs, pageEntries, savedPage } from '../pages.ts';
import { carousels, documents, products } from '../repository.ts';
import { isKeeper, type Shop, shopById } from '../shops.ts';
import { drawBelow } from './below.ts';
import { drawPage } from './draw.ts';

export function livePageRoutes(app: App, platform: Platform): void {
  const { database, settings } = platform;

  const isOwn = (asked: Asked, shop: Shop): boolean => {
    const person = signedIn(asked, platform, 'member');
    return !!person && isKeeper(database, shop.id, person.id);
  };
  /** Who keeps the shop can look at the draft; to everybody else the address shows what is live. */
  function shownPage(asked: Asked, shop: Shop, slug: string): { isDraft: boolean; shown: ShopPageDraft | undefined } {
    const isThere = slug === '' || pageEntries(database, shop.id).some((entry) => entry.slug === slug);
    const isDraft = asked.req.query('preview') === 'draft' && isThere && isOwn(asked, shop);
    return { isDraft, shown: isDraft ? savedPage(database, shop.id, slug).draft : livePage(database, shop.id, slug) };
  }

  for (const address of ['/marketplace/shop/:shop', '/marketplace/shop/:shop/page/:slug'] as const) {
    app.get(address, forGuests, async (asked, next) => {
      const shop = shopById(database, asked.req.param('shop') ?? '');
      if (!shop) return next();
      const slug = (asked.req.param() as { slug?: string }).slug ?? '';
      const { isDraft, shown } = shownPage(asked, shop, slug);
      if (!shown) return slug ? asked.notFound() : next();
      const pages = pageEntries(database, shop.id);
      const name = pages.find((entry) => entry.slug === slug)?.name;
      const shopProducts = products(database, shop.id);
      const drawn = drawPage({
        id: shop.id,
        name: shop.name,
        slug,
        page: shown,
        pages,
        live: liveSlugs(database, shop.id),
        isDraft,
        products: shopProducts,
        carousels: carousels(database, shop.id),
        documents: documents(database, shop.id),
      });
      return page(asked, platform, 'shop', {
        // The draft is no visit to the shop.
        words: {
          title: name ? `${name} · ${shop.name}` : shop.name,
          ...(!isDraft && { shop: shop.name, picture: shownPicture(shown, shopProducts) }),
        },
        part: drawn.markup + drawBelow(database, shown),
      });
    });
  }

  /** A document is for everybody once a live page shows it. */
  function shownDocument(asked: Asked) {
    const shop = shopById(database, asked.req.param('shop') ?? '');
    const id = asked.req.param('file')?.replace(/\.pdf$/, '') ?? '';
    if (!shop) return undefined;
    const isLive = livePages(database, shop.id).some(({ blocks }) => blocks.some(({ files, parked }) => !parked && files?.includes(id)));
    return isLive || isOwn(asked, shop) ? ownDocument(platform, shop.id, id) : undefined;
  }
  app.get('/marketplace/shop/asset/:shop/documents/:file', forGuests, (asked) => {
    const file = shownDocument(asked);
    if (!file) return asked.notFound();
    if (asked.req.query('read')) return answerPreview(asked, platform, file);
    return answerFile(asked, keptFile(settings, DOCUMENTS, file.digest), asDownload(file));
  });
  app.get('/marketplace/shop/asset/:shop/documents/:file/cover', forGuests, (asked) => {
    const file = shownDocument(asked);
    return file ? answerCover(asked, platform, file) : asked.notFound();
  });
}
