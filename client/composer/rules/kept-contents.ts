// A message is saved again and again, and its files and pictures are most of it. The server names those that it keeps with the draft; a
// later save brings the names in place of the bytes, so that it is small enough to arrive even when its page ends.
import type { ComposePayload, KeptContents } from './records.ts';

type Contents = Pick<ComposePayload, 'attachments' | 'bodyHtml' | 'forwardedHtml'>;

/** The server's word when it has no such name any more: the message is sent whole then. */
export const CONTENT_UNAVAILABLE = 'CONTENT_UNAVAILABLE';

/** No Base64 has this sign. */
const NAMED = '~';
const PICTURE = /( src="data:image\/[\w+.-]+;base64,)([^"]+)"/g;

const nameIn = (content: string): string | undefined => (content.startsWith(NAMED) ? content.slice(NAMED.length) : undefined);

/** The pictures that stand in the texts of a message, in their order. */
export const picturesIn = ({ bodyHtml, forwardedHtml }: Omit<Contents, 'attachments'>): string[] =>
  [bodyHtml, forwardedHtml].flatMap((html) => Array.from(html.matchAll(PICTURE), ([, , content]) => content!));

/** By content: the names under which the server has them. */
export interface ContentNames {
  files: ReadonlyMap<string, string>;
  pictures: ReadonlyMap<string, string>;
}

/** The answer names what came, or was named, in the order of the message. Nothing is known of a server that names nothing. */
export function namesOf({ attachments, ...texts }: Contents, kept: KeptContents | undefined): ContentNames {
  const named = (contents: readonly string[], names: readonly string[] = []): Map<string, string> =>
    new Map(contents.flatMap((content, place) => (names[place] ? [[content, names[place]] as const] : [])));
  return {
    files: named(
      attachments.map(({ contentBase64 }) => contentBase64),
      kept?.files,
    ),
    pictures: named(picturesIn(texts), kept?.pictures),
  };
}

function changeContents<Message extends Contents>(message: Message, file: (content: string) => string, picture: typeof file): Message {
  const withPictures = (html: string): string =>
    html.replace(PICTURE, (_, before: string, content: string) => `${before}${picture(content)}"`);
  return {
    ...message,
    bodyHtml: withPictures(message.bodyHtml),
    forwardedHtml: withPictures(message.forwardedHtml),
    attachments: message.attachments.map((one) => ({ ...one, contentBase64: file(one.contentBase64) })),
  };
}

/** The message with names where the server has the contents. */
export function withNames<Message extends Contents>(message: Message, { files, pictures }: ContentNames): Message {
  const shortened = (names: ReadonlyMap<string, string>) => (content: string) => {
    const name = names.get(content);
    return name ? NAMED + name : content;
  };
  return changeContents(message, shortened(files), shortened(pictures));
}

/** The message with its pictures back in their places; `find` fails for a name that it does not know. Files keep their names. */
export const withPictures = <Message extends Contents>(message: Message, find: (name: string) => string): Message =>
  changeContents(
    message,
    (content) => content,
    (content) => {
      const name = nameIn(content);
      return name === undefined ? content : find(name);
    },
  );

/** The name that stands in place of a file's bytes, and what stands there for a name. */
export const nameOfFile = nameIn;
export const namedFile = (name: string): string => NAMED + name;

const FORWARDED = '@';
/** Stands for a file of another mail, which the server puts into the draft by itself. */
export const forwardedFile = (id: string): string => NAMED + FORWARDED + id;
export const idOfForwarded = (name: string): string | undefined => (name.startsWith(FORWARDED) ? name.slice(FORWARDED.length) : undefined);

const COMING = '?';
/** What is no longer than this goes with the words. */
const SHORT = 2000;

/** Tells contents apart, such as two versions of a file that are equally long, within a millisecond for a million letters. */
function placeOf(content: string): string {
  let [one, other] = [1, 2];
  for (let at = 0; at < content.length; at += 1) {
    const letter = content.charCodeAt(at);
    one = Math.imul(one ^ letter, 2654435761);
    other = Math.imul(other ^ letter, 1597334677);
  }
  return `${COMING}${content.length}.${[one, other].map((sum) => (sum >>> 0).toString(36)).join('.')}`;
}

/**
 * The words of a message, whose new files and pictures are still on their way: in their places stands what they are known by. The server
 * puts in those that it has, and leaves out the others.
 */
export function withoutComing<Message extends Contents>(message: Message): Message {
  const shortened = (content: string): string =>
    nameIn(content) === undefined && content.length > SHORT ? NAMED + placeOf(content) : content;
  return changeContents(message, shortened, shortened);
}

/** How long the contents are for which a name only keeps the place. */
export const lengthOfComing = (name: string): number | undefined =>
  name.startsWith(COMING) ? Number.parseInt(name.slice(COMING.length), 10) : undefined;
export const belongsThere = (content: string, name: string): boolean =>
  content.length === lengthOfComing(name) && placeOf(content) === name;

/** What a message waits for, by the names that keep the places. */
export function comingIn({ attachments, ...texts }: Contents): { files: { name: string; place: string }[]; pictures: string[] } {
  const placeIn = (content: string): string[] => [nameIn(content) ?? ''].filter((name) => name.startsWith(COMING));
  return {
    files: attachments.flatMap(({ name, contentBase64 }) => placeIn(contentBase64).map((place) => ({ name, place }))),
    pictures: picturesIn(texts).flatMap(placeIn),
  };
}
