import { mkdtempSync, rmSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { rows } from '../platform/server/base/data/database.ts';
import { readSettings } from '../platform/server/base/settings.ts';
import type { Site } from '../platform/server/base/site/site.ts';
import { searchMails } from '../platform/server/mail/search.ts';
import { seedManyMails } from '../platform/server/mail/seed.ts';
import { openPlatform } from '../platform/server/start.ts';
import { type Comparison, middleOf } from './timing.ts';

const MAILS = 20_000;
/** What nobody wrote takes longest, because every mail has to be ruled out. */
const WORD = 'minutiae';

/** How long one search holds up everybody else on the server. */
export function searchTime(): Comparison {
  const dataFolder = mkdtempSync(join(tmpdir(), 'zunt-bench-search-'));
  const platform = openPlatform(readSettings({ DATA_DIR: dataFolder }), {} as Site);
  seedManyMails(platform, MAILS);
  const ours = middleOf(() => searchMails(platform, 'member', WORD));
  const yardstick = middleOf(() => rows(platform.database, 'select id from mails where mailbox = ? and instr(words, ?)', 'member', WORD));
  platform.database.close();
  rmSync(dataFolder, { recursive: true, force: true });
  return { name: `searching ${MAILS} mails`, ours, yardstick, against: 'reading them all' };
}
