// A message that is saved again, or sent, only names the files and pictures that came with its draft. Here they are found.
import { createHash } from 'node:crypto';
import { readFileSync } from 'node:fs';
import { belongsThere, comingIn, idOfForwarded, lengthOfComing, picturesIn, withPictures } from '#composer/rules/kept-contents.ts';
import type { DraftRequest, KeptContents } from '#composer/rules/records.ts';
import { keptFile } from '../base/files/kept-files.ts';
import type { Platform } from '../base/platform.ts';
import { FILES, filesOfMail, fileWithMailbox, type KeptAttachment } from '../mail/store.ts';
import { type DraftRow, earlierSave, type Mailbox, type Named } from './drafts.ts';
import { refuseUnknown } from './message.ts';

type KeptFile = Pick<KeptAttachment, 'digest' | 'size'>;

/** Finds a file that a draft has, by its name or by what keeps its place. */
export const keptFiles =
  (platform: Platform, draft: DraftRow | undefined) =>
  (name: string): KeptFile | undefined =>
    draft &&
    filesOfMail(platform, draft.id).find(
      ({ digest, size }) =>
        digest === name || (lengthInBase64(size) === lengthOfComing(name) && belongsThere(inBase64(platform, digest), name)),
    );
/** A file of another mail, which travels on with this one. */
export function fileOfOther(platform: Platform, own: readonly Mailbox[], name: string): KeptFile | undefined {
  const found = fileWithMailbox(platform, idOfForwarded(name) ?? '');
  return found && own.some(({ id }) => id === found.mailbox) ? { digest: found.digest, size: found.size } : undefined;
}

const inBase64 = ({ settings }: Platform, digest: string): string => readFileSync(keptFile(settings, FILES, digest), 'base64');
const lengthInBase64 = (size: number): number => Math.ceil(size / 3) * 4;

/** Finds the files that a message only names, because its draft has them. */
export const keptFilesOf = (platform: Platform, own: readonly Mailbox[], message: Named) =>
  keptFiles(platform, earlierSave(platform, own, message));

const nameOfPicture = (content: string): string => createHash('sha256').update(content, 'latin1').digest('base64url');

/** Names what the client holds: of a quote that it only names it has no pictures. */
export function keptContents(platform: Platform, mail: string, texts: Pick<DraftRequest, 'bodyHtml' | 'forwardedHtml'>): KeptContents {
  return { files: filesOfMail(platform, mail).map(({ digest }) => digest), pictures: picturesIn(texts).map(nameOfPicture) };
}

/** The message with the pictures that it only names, from what was saved of it before. */
export function withKeptPictures<Message extends Pick<DraftRequest, 'attachments' | 'bodyHtml' | 'forwardedHtml'>>(
  platform: Platform,
  own: readonly Mailbox[],
  message: Message,
  draft: Named,
): Message {
  let there: Map<string, string> | undefined;
  const whole = withPictures(message, (name) => {
    const { body = '', quoted = '' } = (!there && earlierSave(platform, own, draft)) || {};
    there ??= new Map(picturesIn({ bodyHtml: body, forwardedHtml: quoted }).map((content) => [nameOfPicture(content), content]));
    if (lengthOfComing(name) !== undefined) return [...there.values()].find((content) => belongsThere(content, name)) ?? '';
    return there.get(name) ?? refuseUnknown();
  });
  return { ...whole, bodyHtml: withoutEmpty(whole.bodyHtml), forwardedHtml: withoutEmpty(whole.forwardedHtml) };
}

/** Pictures that are still on their way leave no broken frame. */
const withoutEmpty = (html: string): string => html.replace(/<img\b[^<>]* src="data:image\/[\w+.-]+;base64,"[^>]*>/g, '');

/** What a draft still waits for, in words. */
export function missingIn(platform: Platform, draft: DraftRow): string[] {
  if (!draft.waiting) return [];
  const { files, pictures } = comingIn(JSON.parse(draft.waiting) as DraftRequest);
  const kept = keptFiles(platform, draft);
  const there = picturesIn({ bodyHtml: draft.body, forwardedHtml: draft.quoted });
  return [
    ...files.flatMap(({ name, place }) => (kept(place) ? [] : `“${name}”`)),
    ...(pictures.every((place) => there.some((content) => belongsThere(content, place))) ? [] : ['a picture']),
  ];
}
