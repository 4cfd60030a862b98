// The letterheads of a mailbox.
import { randomUUID } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { join } from 'node:path';
import {
  type LetterTemplate,
  type LetterTemplateAnswer,
  type LetterTemplatePayload,
  type LetterTemplatesAnswer,
  LONGEST_TEMPLATE_NAME,
  letterTemplateImageFormat,
  MOST_TEMPLATE_BYTES,
  templateFormat,
} from '#letter/rules/templates.ts';
import { row, rows, run } from '../base/data/database.ts';
import { answerFile, keepBytes, keptFile } from '../base/files/kept-files.ts';
import { upTo } from '../base/people/access.ts';
import type { App, Asked, Platform } from '../base/platform.ts';
import { refuse } from '../base/refusal.ts';
import { number, oneOf, optional, readFields, text, textUpTo } from '../base/requests/fields.ts';
import { once } from '../base/requests/once.ts';
import { requireMailbox, setLetterhead } from '../mail/mailboxes.ts';

const TEMPLATES = 'letter-templates';
/** A file of 25 MB as text, and what is said about it. */
const WITH_FILE = Math.ceil((MOST_TEMPLATE_BYTES * 4) / 3) + 10_000;
/** Every mailbox has this one until it is deleted there. It has no file. */
const BUILT_IN: LetterTemplate = { id: 'corporate', name: 'Corporate', version: 1, hasPdf: false };

interface TemplateRow {
  id: string;
  mailbox: string;
  name: string;
  version: number;
  pages: number;
  format: 'pdf' | 'image';
  file_name: string;
  content_type: string;
  digest: string;
  is_removed: number;
}

export const templateTables = `create table letter_templates (mailbox text not null references mailboxes on delete cascade, id text not null, name text not null, version integer not null, pages integer not null, format text not null,
   file_name text not null, content_type text not null, digest text not null, is_removed integer not null default 0, primary key (mailbox, id));`;

const shown = ({ id, mailbox, name, version, pages, format, digest }: TemplateRow): LetterTemplate => ({
  id,
  name,
  version,
  pageCount: pages,
  hasPdf: !!digest,
  ...(digest && { format, fileUrl: `/api/letter-templates/${id}/file?profile=${encodeURIComponent(mailbox)}&version=${version}` }),
});

function templatesOf({ database }: Platform, mailbox: string): LetterTemplate[] {
  const kept = rows<TemplateRow>(database, 'select * from letter_templates where mailbox = ? order by rowid', mailbox);
  const own = kept.filter(({ is_removed }) => !is_removed).map(shown);
  return kept.some(({ id }) => id === BUILT_IN.id) ? own : [BUILT_IN, ...own];
}

function requireTemplate({ database }: Platform, mailbox: string, id: string | undefined): TemplateRow {
  const found = row<TemplateRow>(
    database,
    'select * from letter_templates where mailbox = ? and id = ? and not is_removed',
    mailbox,
    id ?? '',
  );
  if (found) return found;
  const isBuiltIn = id === BUILT_IN.id && !row(database, 'select 1 from letter_templates where mailbox = ? and id = ?', mailbox, id);
  if (!isBuiltIn) refuse(404, 'This template is no longer here.');
  return {
    ...BUILT_IN,
    id: BUILT_IN.id,
    mailbox,
    version: 1,
    pages: 1,
    format: 'pdf',
    file_name: '',
    content_type: '',
    digest: '',
    is_removed: 0,
  };
}

function keep(
  { database }: Platform,
  { mailbox, id, name, version, pages, format, file_name, content_type, digest, is_removed }: TemplateRow,
): void {
  run(
    database,
    `insert into letter_templates values (?, ?, ?, ?, ?, ?, ?, ?, ?, ?) on conflict do update set
       name = excluded.name, version = excluded.version, pages = excluded.pages, format = excluded.format, file_name = excluded.file_name,
       content_type = excluded.content_type, digest = excluded.digest, is_removed = excluded.is_removed`,
    ...[mailbox, id, name, version, pages, format, file_name, content_type, digest, is_removed],
  );
}

/** The file is what its bytes are, whatever the request calls it. */
function keepFile({ settings }: Platform, { contentBase64, format, pageCount, fileName }: Omit<LetterTemplatePayload, 'name'>) {
  const bytes = Buffer.from(contentBase64, 'base64');
  if (!bytes.length || bytes.length > MOST_TEMPLATE_BYTES || templateFormat(bytes) !== format)
    refuse(400, 'Select a PDF, PNG, JPEG or WEBP file up to 25 MB');
  const pages = format === 'pdf' ? Math.max(1, Math.floor(pageCount)) : 1;
  const type = letterTemplateImageFormat(bytes) ?? 'application/pdf';
  return { format, pages, file_name: fileName, content_type: type, digest: keepBytes(settings, TEMPLATES, bytes) };
}

const fileFields = {
  profile: text,
  requestId: textUpTo(100),
  format: oneOf('pdf', 'image'),
  fileName: textUpTo(255),
  name: textUpTo(255),
  pageCount: number,
  contentBase64: text,
};

export function templateRoutes(app: App, platform: Platform): void {
  const mailboxOf = (asked: Asked, id: string | undefined): string => requireMailbox(platform, asked.get('person'), id).id;

  app.get('/api/letter-templates', (asked) => {
    const mailbox = mailboxOf(asked, asked.req.query('profile'));
    return asked.json({ templates: templatesOf(platform, mailbox) } satisfies LetterTemplatesAnswer);
  });
  app.get('/api/letter-templates/:id/file', (asked) => {
    const found = requireTemplate(platform, mailboxOf(asked, asked.req.query('profile')), asked.req.param('id'));
    if (!found.digest) refuse(404, 'This template has no file.');
    const file = keptFile(platform.settings, TEMPLATES, found.digest);
    return answerFile(asked, file, { digest: found.digest, name: found.file_name, type: found.content_type });
  });

  app.post('/api/letter-templates', upTo(WITH_FILE), async (asked) => {
    const { profile, requestId, name, ...file } = await readFields(asked, fileFields);
    const mailbox = mailboxOf(asked, profile);
    const template = once(asked, platform, requestId, (): LetterTemplate => {
      const added = { id: randomUUID(), mailbox, version: 1, is_removed: 0, ...keepFile(platform, file) };
      keep(platform, { ...added, name: name.trim().slice(0, LONGEST_TEMPLATE_NAME) || 'Letterhead' });
      return shown(requireTemplate(platform, mailbox, added.id));
    });
    return asked.json({ template } satisfies LetterTemplateAnswer);
  });

  app.put('/api/letter-templates/:id', upTo(WITH_FILE), async (asked) => {
    const given = await readFields(asked, {
      ...fileFields,
      format: optional(fileFields.format),
      pageCount: optional(number),
      contentBase64: optional(text),
    });
    const mailbox = mailboxOf(asked, given.profile);
    const template = once(asked, platform, given.requestId, (): LetterTemplate => {
      const found = requireTemplate(platform, mailbox, asked.req.param('id'));
      const { format, pageCount = 1, contentBase64, fileName } = given;
      if (format && contentBase64)
        keep(platform, { ...found, version: found.version + 1, ...keepFile(platform, { format, pageCount, contentBase64, fileName }) });
      else {
        const name = given.name.trim().slice(0, LONGEST_TEMPLATE_NAME);
        if (!name) refuse(400, 'Please give the template a name.');
        keep(platform, { ...found, name });
      }
      return shown(requireTemplate(platform, mailbox, found.id));
    });
    return asked.json({ template } satisfies LetterTemplateAnswer);
  });

  app.delete('/api/letter-templates/:id', (asked) => {
    const mailbox = mailboxOf(asked, asked.req.query('profile'));
    const found = requireTemplate(platform, mailbox, asked.req.param('id'));
    keep(platform, { ...found, is_removed: 1 });
    setLetterhead(platform.database, mailbox, '', found.id);
    return asked.json({});
  });

  app.put('/api/mailboxes/:mailbox/default-letter-template', async (asked) => {
    const mailbox = mailboxOf(asked, asked.req.param('mailbox'));
    const { defaultLetterTemplateId } = await readFields(asked, { defaultLetterTemplateId: textUpTo(100) });
    const id = defaultLetterTemplateId && requireTemplate(platform, mailbox, defaultLetterTemplateId).id;
    setLetterhead(platform.database, mailbox, id);
    return asked.json({ defaultLetterTemplateId: id });
  });
}

export function seedTemplates(platform: Platform): void {
  const bytes = readFileSync(join(import.meta.dirname, 'letterhead.pdf'));
  const digest = keepBytes(platform.settings, TEMPLATES, bytes);
  for (const mailbox of ['member', 'second', 'member-office']) {
    const id = randomUUID();
    const file = { file_name: 'Ostrelund, Vienna.pdf', content_type: 'application/pdf', format: 'pdf', pages: 2, digest } as const;
    keep(platform, { id, mailbox, name: 'Ostrelund, Vienna', version: 1, is_removed: 0, ...file });
    setLetterhead(platform.database, mailbox, id);
  }
}
