// The page on which investors read about the green bond, and the trading workspace on a page of its own.
import type { BondPageData } from '#exchange/rules/bond.ts';
import { forGuests } from '../base/people/access.ts';
import type { Subsystem } from '../base/platform.ts';
import { page } from '../base/site/pages.ts';
import { answerUnlessKept } from '../base/site/unchanged.ts';
import { latestArticles } from '../press/articles.ts';
import { BOND_DOCUMENTS, bondDocument } from './documents.ts';
import { drawBondPage } from './draw.ts';
import { CHART_SYMBOLS, TRADING } from './markets.ts';
import { exampleNews, newsPicture } from './news.ts';
import { bondOf } from './terms.ts';

const TABS = {
  overview: 'Overview',
  issuer: 'Issuer',
  risks: 'Risks',
  financials: 'Financials',
  documents: 'Documents',
  chart: 'Chart',
  news: 'News',
};
const ARTICLES = 12;

export const bond: Subsystem = {
  name: 'bond',
  tables: [],
  routes(app, platform) {
    const { database, settings } = platform;
    const [script = '', home = '', ...frames] = settings.marketWidgets;
    const widgets = {
      data: { EX_TRADING: TRADING, EX_WIDGETS: { script, home } },
      outside: [
        ...new Set([script, ...frames].filter((address) => address.startsWith('https://')).map((address) => new URL(address).origin)),
      ],
    };

    app.get('/exchange', forGuests, (asked) => {
      const shown = bondOf(database);
      const articles = latestArticles(database, ARTICLES);
      const data: BondPageData = {
        EX_TAB_LABELS: Object.entries(TABS).map(([key, label]) => ({ key, label })),
        EX_DOCS: BOND_DOCUMENTS,
        EX_BOND: shown.facts,
        EX_NEWS_META: articles.map(({ slug }) => ({ slug })),
        EX_CHART_SYMBOLS: CHART_SYMBOLS,
      };
      return page(asked, platform, 'bond', {
        words: { title: shown.sheet.name, issuer: shown.sheet.issuer },
        part: drawBondPage(shown, data, articles),
        data: { ...data, ...widgets.data },
        outside: widgets.outside,
      });
    });
    app.get('/exchange/trading', forGuests, (asked) => page(asked, platform, 'trading', widgets));

    app.get('/exchange/documents/:file{[a-z]+\\.pdf}', forGuests, (asked) => {
      const name = asked.req.param('file');
      const bytes = bondDocument(name.slice(0, -4), bondOf(database));
      if (!bytes) return asked.notFound();
      const way = asked.req.query('download') === undefined ? 'inline' : 'attachment';
      return answerUnlessKept(asked, bytes, {
        'Content-Type': 'application/pdf',
        'Content-Disposition': `${way}; filename="${name}"`,
        'Cache-Control': 'no-cache',
      });
    });

    app.get('/api/exchange/news', forGuests, (asked) => asked.json(exampleNews()));
    app.get('/exchange/news-image/:name/:version', forGuests, async (asked) => {
      const picture = await newsPicture(asked.req.param('name'), asked.req.query('w') === '640' ? 640 : 320);
      if (!picture) return asked.notFound();
      return answerUnlessKept(asked, picture, { 'Content-Type': 'image/webp', 'Cache-Control': 'public, max-age=31536000, immutable' });
    });
  },
};
