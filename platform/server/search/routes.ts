// The search of the web. It reads no address that somebody names: only the pages of the example web are here.
import { hostOf } from '#search/rules/addresses.ts';
import type { AiSearchAnswer, AiSearchPage, AiSearchResults } from '#search/rules/records.ts';
import { forGuests } from '../base/people/access.ts';
import type { Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { page } from '../base/site/pages.ts';
import { EXAMPLE_WEB, found } from './example-web.ts';

const LONGEST = 2000;

export const search: Subsystem = {
  name: 'search',
  tables: [],
  routes(app, platform) {
    app.get('/search', forGuests, (asked) => page(asked, platform, 'search'));

    app.get('/api/ai-search', forGuests, (asked) => {
      const results = found((asked.req.query('q') ?? '').slice(0, LONGEST)).map(({ url, headline, paragraphs }) => ({
        url,
        title: headline,
        snippet: paragraphs[0]!,
      }));
      return asked.json({ results } satisfies AiSearchResults);
    });

    app.get('/api/ai-search/answer', forGuests, (asked) => {
      const [first, second] = found((asked.req.query('q') ?? '').slice(0, LONGEST));
      const more = second ? ` ${second.paragraphs[0]} [2]` : '';
      return asked.json({ answer: first ? `${first.paragraphs[0]} [1]${more} (example answer)` : '' } satisfies AiSearchAnswer);
    });

    app.get('/api/ai-search/page', forGuests, (asked) => {
      const address = asked.req.query('url') ?? '';
      const known = EXAMPLE_WEB.find(({ url }) => url === address);
      if (!known) refuse(404, `${hostOf(address) || 'This page'} can't be read here.`);
      return asked.json(known satisfies AiSearchPage);
    });
  },
};
