// ZUNT Press: its front page, each article on a page of its own, and their pictures.
import { pressReaderArticleHtml, pressReaderOverlayHtml, pressReaderSourcesHtml } from '#press/rules/markup.ts';
import { row } from '../base/data/database.ts';
import { forGuests } from '../base/people/access.ts';
import { signedIn } from '../base/people/sessions.ts';
import type { Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { flag, readFields } from '../base/requests/fields.ts';
import { page } from '../base/site/pages.ts';
import { answerPicture } from '../files/pictures.ts';
import { articleBySlug, CATEGORIES, latestArticles, removeArticle, showArticle, waitingArticles } from './articles.ts';
import { frontPage, waitingPart } from './front-page.ts';
import { seedPress } from './seed.ts';

const ON_FRONT_PAGE = 24;

export const press: Subsystem = {
  name: 'press',
  tables: [
    `create table if not exists press_printed (slug text primary key, published_at text not null, article text not null, is_public integer not null);
     create table if not exists press_pictures (name text primary key, type text not null, digest text not null);`,
  ],
  routes(app, platform) {
    const { database } = platform;
    app.get('/press', forGuests, (asked) => {
      const articles = latestArticles(database, ON_FRONT_PAGE);
      const waiting = signedIn(asked, platform, 'admin')?.isAdmin ? waitingArticles(database) : [];
      return page(asked, platform, 'press', {
        words: { title: 'ZUNT Press' },
        part:
          waitingPart(waiting) +
          frontPage(articles) +
          pressReaderOverlayHtml() +
          pressReaderSourcesHtml([...articles, ...waiting], CATEGORIES),
      });
    });
    app.get('/press/article/:slug', forGuests, (asked) => {
      const article = articleBySlug(database, asked.req.param('slug'));
      if (!article) return asked.notFound();
      return page(asked, platform, 'press', {
        words: { title: `${article.headline} · ZUNT Press` },
        part: `<main class="press-article">${pressReaderArticleHtml(article, CATEGORIES, { standalone: true })}</main>`,
      });
    });
    app.get('/press/media/:name', forGuests, (asked) => {
      const name = asked.req.param('name');
      const picture = row<{ type: string; digest: string }>(database, 'select type, digest from press_pictures where name = ?', name);
      return picture ? answerPicture(asked, platform, 'press-pictures', { name, ...picture }) : asked.notFound();
    });

    app.post('/admin/api/press/:slug/publish', async (asked) => {
      const { published } = await readFields(asked, { published: flag });
      return showArticle(database, asked.req.param('slug'), published) ? asked.json({}) : refuse(404, 'There is no such article.');
    });
    app.delete('/admin/api/press/:slug', (asked) => {
      removeArticle(database, asked.req.param('slug'));
      return asked.json({});
    });
  },
  seed: seedPress,
};
