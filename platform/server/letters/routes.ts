// What the Letter Creator asks of the server.
import type { Subsystem } from '../base/platform.ts';
import { seedTemplates, templateRoutes, templateTables } from './templates.ts';

export const letters: Subsystem = {
  name: 'letters',
  tables: [templateTables],
  seed: seedTemplates,
  routes(app, platform) {
    templateRoutes(app, platform);
  },
};
