// What the editor asks of the assistant. It is an example here: its answers follow from plain rules.
import type { LayoutAnswer, LayoutNote } from '#shop-editor/rules/answers.ts';
import type { App, Asked, Platform } from '../../base/platform.ts';
import { refuse } from '../../base/refusal.ts';
import { list, readFields, textUpTo } from '../../base/requests/fields.ts';
import { once } from '../../base/requests/once.ts';
import { articleBySlug } from '../../press/articles.ts';
import { savedPage, savePage } from '../pages.ts';
import { shopLists } from '../repository.ts';
import { ownShop } from '../shops.ts';
import { compose } from './compose.ts';
import { forgetReading, keepReading, linkedArticle, startStudy, studyState } from './study.ts';

export function assistantRoutes(app: App, platform: Platform, api: string): void {
  const { database } = platform;

  app.post(`${api}/compose`, async (asked) => {
    const shop = ownShop(asked, platform);
    const slug = asked.req.query('page') ?? '';
    const { instruction, pictures, requestId } = await readFields(asked, {
      instruction: textUpTo(2000),
      pictures: list(textUpTo(400)),
      requestId: textUpTo(80),
    });
    // A page that is gone is refused before anything is painted for it.
    savedPage(database, shop.id, slug);
    const { page, note } = await compose(platform, shop, { slug, instruction, chosen: pictures });
    const told = once<LayoutNote>(asked, platform, requestId, () => {
      // What waits on the scratchpad is the seller's own and stays there.
      const { draft: replaced } = savedPage(database, shop.id, slug);
      const parked = replaced.blocks.filter((block) => block.parked);
      if (!page) return note;
      savePage(database, shop.id, slug, { page: { ...page, blocks: [...page.blocks, ...parked] } });
      return { ...note, replaced };
    });
    return asked.json({ ...savedPage(database, shop.id, slug), ...shopLists(database, shop.id), ...told } satisfies LayoutAnswer);
  });

  const study = (asked: Asked): Response => asked.json(studyState(platform, ownShop(asked, platform).id));
  app.get(`${api}/study`, study);
  app.post(`${api}/study`, (asked) => {
    startStudy(platform, ownShop(asked, platform).id);
    return study(asked);
  });
  app.post(`${api}/study/readings`, async (asked) => {
    const shop = ownShop(asked, platform);
    const { link } = await readFields(asked, { link: textUpTo(2000) });
    const article = articleBySlug(database, linkedArticle(link.trim()) ?? '');
    if (!article) refuse(404, 'ZUNT Press has no report at this address');
    else keepReading(database, shop.id, article.slug);
    return study(asked);
  });
  app.delete(`${api}/study/readings/:slug`, (asked) => {
    forgetReading(database, ownShop(asked, platform).id, asked.req.param('slug'));
    return study(asked);
  });
}
