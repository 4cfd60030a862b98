// Calls between members, and the rooms in which they and their guests meet.
import { run } from '../base/data/database.ts';
import type { Subsystem } from '../base/platform.ts';
import { servicesOf } from '../base/services.ts';
import { conferenceRoutes } from './conference.ts';
import { invitationRoutes } from './invitations.ts';
import { memberConferenceRoutes } from './member-conference.ts';
import { officeCallRoutes } from './office-calls.ts';
import { openCalls } from './ringing.ts';
import { signUpRoutes } from './sign-up.ts';
import { callTables } from './tables.ts';
import { visionRoutes } from './vision.ts';

export const calls: Subsystem = {
  name: 'calls',
  tables: callTables,
  routes(app, platform) {
    servicesOf(platform.database).openCalls = () => openCalls(platform);
    conferenceRoutes(app, platform);
    memberConferenceRoutes(app, platform);
    visionRoutes(app);
    officeCallRoutes(app, platform);
    invitationRoutes(app, platform);
    signUpRoutes(app);
  },
  seed({ database }) {
    // The calls in the example chats.
    run(database, "insert or ignore into call_links (code, room, host) values ('a1b2c3d4e5', 'a1b2c3d4e5', 'Anna Berg')");
  },
};
