// What the Letter Creator asks of the server.
import { whenSomebodyGoes } from '../base/people/farewells.ts';
import type { Subsystem } from '../base/platform.ts';
import { certificateRoutes, certificateTables, keepCertified } from './certificates.ts';
import { draftingRoutes } from './drafting-routes.ts';
import { filmRoutes, filmTables } from './films.ts';
import { seedTemplates, templateRoutes, templateTables } from './templates.ts';

export const letters: Subsystem = {
  name: 'letters',
  tables: [templateTables, ...certificateTables, filmTables],
  seed: seedTemplates,
  routes(app, platform) {
    templateRoutes(app, platform);
    certificateRoutes(app, platform);
    draftingRoutes(app, platform);
    filmRoutes(app, platform);
    whenSomebodyGoes(platform.database, { keepsFor: (mailbox) => keepCertified(platform.database, mailbox) });
  },
};
