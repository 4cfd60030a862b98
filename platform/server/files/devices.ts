// The computers and phones that keep folders in step with a mailbox's files. Each has a key of its own, which is shown once.
import { randomUUID } from 'node:crypto';
import type { DevicesAnswer, DriveDevice, DriveDeviceKey } from '#files/rules/drive-devices.ts';
import { rows, run } from '../base/data/database.ts';
import { hashToken, newToken } from '../base/people/sessions.ts';
import type { App, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { requireMailbox } from '../mail/mailboxes.ts';

const BASE = '/api/mailboxes/:mailbox/drive-devices';

export function deviceRoutes(app: App, platform: Platform): void {
  const { database } = platform;

  // What a computer signs in with when it connects the folders as a drive.
  app.get('/api/mailboxes/:mailbox/drive-credential', (asked) => {
    requireMailbox(platform, asked.get('person'), asked.req.param('mailbox'));
    return refuse(404, 'No drive answers on this server.');
  });

  app.get(BASE, (asked) => {
    const { id } = requireMailbox(platform, asked.get('person'), asked.req.param('mailbox'));
    const devices = rows<DriveDevice>(
      database,
      'select kind, id as device, folder, computer, state, files, reported_at as reportedAt from drive_devices where mailbox = ? order by folder',
      id,
    );
    return asked.json({ devices } satisfies DevicesAnswer);
  });
  app.post(BASE, (asked) => {
    const { id: mailbox, address: username } = requireMailbox(platform, asked.get('person'), asked.req.param('mailbox'));
    const [device, key] = [randomUUID(), newToken()];
    run(database, 'insert into drive_devices (id, mailbox, key) values (?, ?, ?)', device, mailbox, hashToken(key));
    return asked.json({ username, key, device } satisfies DriveDeviceKey);
  });
  app.delete(`${BASE}/:device`, (asked) => {
    const { id } = requireMailbox(platform, asked.get('person'), asked.req.param('mailbox'));
    run(database, 'delete from drive_devices where id = ? and mailbox = ?', asked.req.param('device'), id);
    return asked.json({});
  });
}
