// A product's own page with its model on a turntable, and all models of a shop side by side.
import type { ShopProduct } from '#shop-editor/rules/answers.ts';
import { ownPicture, price, shopAddress } from '#shop-editor/rules/content.ts';
import { answerFile, keptFile } from '../../base/files/kept-files.ts';
import { forGuests } from '../../base/people/access.ts';
import type { App, Platform } from '../../base/platform.ts';
import { page } from '../../base/site/pages.ts';
import { element, type Markup } from '../live/element.ts';
import { products } from '../repository.ts';
import { type Shop, shopById } from '../shops.ts';

export const modelPath = (shop: string, digest: string): string =>
  `/marketplace/shop/asset/${encodeURIComponent(shop)}/models/${digest}.glb`;

const productAddress = (shop: Shop, { slug }: ShopProduct): string => `${shopAddress(shop.id)}/${encodeURIComponent(slug)}`;

/** The picture shows until the model is there, and where none can be drawn. */
function stage({ name, model, images }: ShopProduct, isPresenter: boolean): Markup {
  const picture = ownPicture(images[0]);
  const look = picture && element('img', { src: `${picture}?w=960`, alt: name });
  if (!model) return element('div', { class: 'ex-stage is-picture' }, look || undefined);
  return element(
    'div',
    { class: 'ex-stage', 'data-model-src': model, 'data-presenter': isPresenter, role: 'img', 'aria-label': `${name}, from every side` },
    look || undefined,
  );
}

const back = (href: string, name: string): Markup => element('a', { class: 'ex-back', href }, `← ${name}`);

export function modelRoutes(app: App, platform: Platform): void {
  const { database, settings } = platform;

  app.get('/marketplace/shop/asset/:shop/models/:file', forGuests, (asked) => {
    const { shop, file } = asked.req.param();
    const digest = file.replace(/\.glb$/, '');
    const isOffered = products(database, shop).some(({ model }) => model === modelPath(shop, digest));
    if (!isOffered) return asked.notFound();
    return answerFile(asked, keptFile(settings, 'shop-models', digest), { digest, name: file, type: 'model/gltf-binary' });
  });

  app.get('/marketplace/shop/:shop/exposition/:product', forGuests, (asked) => {
    const shop = shopById(database, asked.req.param('shop'));
    const shown = shop ? products(database, shop.id).filter(({ model }) => model) : [];
    if (!shop || !shown.some(({ slug }) => slug === asked.req.param('product'))) return asked.notFound();
    const tables = shown.map((product) =>
      element(
        'li',
        {},
        stage(product, false),
        element('a', { class: 'ex-caption', href: productAddress(shop, product) }, element('strong', {}, product.name), price(product)),
      ),
    );
    const part = element(
      'main',
      {},
      back(shopAddress(shop.id), shop.name),
      element('h1', {}, 'On the turntable'),
      element('ul', { class: 'ex-all' }, tables),
    );
    return page(asked, platform, 'product', { words: { title: shop.name }, part: part.markup });
  });

  app.get('/marketplace/shop/:shop/:product', forGuests, (asked, next) => {
    const shop = shopById(database, asked.req.param('shop'));
    if (!shop) return next();
    const product = products(database, shop.id).find(({ slug }) => slug === asked.req.param('product'));
    if (!product) return asked.notFound();
    const part = element(
      'main',
      { class: 'ex-product' },
      stage(product, true),
      element(
        'section',
        {},
        back(shopAddress(shop.id), shop.name),
        element('h1', {}, product.name),
        element('p', { class: 'ex-price' }, price(product)),
        element(
          'a',
          { class: 'button primary', href: `/marketplace/shop/cart?product=${encodeURIComponent(product.slug)}` },
          'Add to basket',
        ),
        product.model !== '' &&
          element(
            'a',
            { class: 'ex-more', href: `${shopAddress(shop.id)}/exposition/${encodeURIComponent(product.slug)}` },
            'All on the turntable',
          ),
      ),
    );
    return page(asked, platform, 'product', { words: { title: `${product.name} · ${shop.name}` }, part: part.markup });
  });
}
