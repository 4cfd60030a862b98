// The register page: what is typed there, its pictures, and what its readers see. The register itself is `companies/`.
import { forGuests } from '../base/people/access.ts';
import type { Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { answerUnlessKept } from '../base/site/unchanged.ts';
import { dayOfAsked } from '../companies/books/day.ts';
import { reportPdf } from '../companies/books/reports.ts';
import { applicationPaperRoutes } from './application-routes.ts';
import { invitationRoutes } from './artwork/invitation.ts';
import { artworkRoutes } from './artwork/routes.ts';
import { designerTables } from './certificate-designer.ts';
import { draftRoutes, draftTables } from './drafts.ts';
import { EXAMPLE_HOLDERS, exampleCompany } from './examples.ts';
import { greenPaperRoutes } from './green-papers.ts';
import { portraitOf } from './portraits.ts';
import { registerPage } from './register-page.ts';
import { slideRoutes } from './slides.ts';
import { certificateRoutes } from './stock-certificates.ts';

export const companyRegister: Subsystem = {
  name: 'company-register',
  tables: [...draftTables, ...designerTables],
  routes(app, platform) {
    app.get('/exchange/register', forGuests, (asked) => registerPage(asked, platform));
    draftRoutes(app, platform);
    artworkRoutes(app);
    applicationPaperRoutes(app, platform);
    invitationRoutes(app, platform);
    certificateRoutes(app, platform);
    greenPaperRoutes(app, platform);
    slideRoutes(app);
    app.get('/exchange/register/robots/:file{[a-z-]+\\.svg}', forGuests, (asked) => {
      const portrait = portraitOf(asked.req.param('file').replace('.svg', ''));
      if (!portrait) return asked.notFound();
      return answerUnlessKept(asked, portrait, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'public, max-age=3600' });
    });
    app.get('/exchange/register/example-reports/:kind', forGuests, (asked) => {
      const report = reportPdf(platform.database, exampleCompany(), asked.req.param('kind'), {
        day: dayOfAsked(asked),
        holders: EXAMPLE_HOLDERS,
      });
      const { bytes } = report ?? refuse(404, 'There is no such report.');
      return asked.body(bytes, 200, { 'Content-Type': 'application/pdf', 'Cache-Control': 'no-store' });
    });
  },
};
