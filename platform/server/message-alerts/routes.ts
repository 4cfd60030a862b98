// Devices that want to be told of new messages.
import { run } from '../base/data/database.ts';
import { sessionOf } from '../base/people/sessions.ts';
import type { Subsystem } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { readFields, record, text, textUpTo } from '../base/requests/fields.ts';
import { servicesOf } from '../base/services.ts';
import { requireMailbox } from '../mail/mailboxes.ts';
import { isService, keysOf } from './devices.ts';

export const messageAlerts: Subsystem = {
  name: 'message-alerts',
  tables: [
    `create table alert_keys (public_key text not null, private_key text not null);
     create table alert_devices (mailbox text not null references mailboxes on delete cascade, endpoint text not null, p256dh text not null, auth text not null,
       session text not null references sessions on delete cascade, primary key (mailbox, endpoint));
     create index alert_devices_by_endpoint on alert_devices (endpoint);`,
  ],
  routes(app, platform) {
    const { database } = platform;
    servicesOf(database).sessionFollows = (before, now) =>
      void run(database, 'update alert_devices set session = ? where session = ?', now, before);
    app.get('/api/message-alerts/key', (asked) => asked.json({ publicKey: keysOf(platform).publicKey }));

    app.post('/api/message-alerts/devices', async (asked) => {
      const { profile, subscription } = await readFields(asked, {
        profile: text,
        subscription: record({ endpoint: textUpTo(2000), keys: record({ p256dh: textUpTo(200), auth: textUpTo(100) }) }),
      });
      const { id } = requireMailbox(platform, asked.get('person'), profile);
      const { endpoint, keys } = subscription;
      if (!isService(endpoint) || !keys.p256dh || !keys.auth) refuse(400, 'This device cannot be told of messages.');
      const session = sessionOf(asked, platform);
      // The browser is another person's now.
      run(database, 'delete from alert_devices where endpoint = ? and session <> ?', endpoint, session);
      run(database, 'insert or replace into alert_devices values (?, ?, ?, ?, ?)', id, endpoint, keys.p256dh, keys.auth, session);
      return asked.json({});
    });
  },
};
