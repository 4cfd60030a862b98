// Who may use a route, and how much may be sent to it. A route says so before its handler:
// `app.post('/api/join', forGuests, upTo(5_000_000), async (asked) => …)`. Nothing of a request is read before it is let in.

import type { MiddlewareHandler } from 'hono';
import { bodyLimit } from 'hono/body-limit';
import { matchedRoutes } from 'hono/route';
import { isAnothers, OWNER_HEADER, writtenOwners } from '#page/rules/page-owner.ts';
import { doneFor } from '../heavy-work/turns.ts';
import type { Asked, AskedWith, Platform } from '../platform.ts';
import { refuse } from '../refusal.ts';
import { asksAsAdministrator, type Person, requirePerson, sessionKind, signedIn } from './sessions.ts';

type Mark = MiddlewareHandler<AskedWith>;

/** Guests may use this route too. Every other route is for people who are signed in, and knows them as `asked.get('person')`. */
export const forGuests: Mark = (_, next) => next();

const limits = new WeakMap<object, number>();
const FROM_MEMBERS = 40_000_000;
const FROM_ANYBODY = 100_000;

/** So many bytes may be sent to this route, where the usual limit does not fit. */
export function upTo(bytes: number): Mark {
  const mark: Mark = (_, next) => next();
  limits.set(mark, bytes);
  return mark;
}

const alsoFor = new WeakMap<object, (platform: Platform, member: Person) => boolean>();

/** An administrators' route that some members use too, from their own pages. What of it is theirs, the route checks. */
export function alsoForMembers(may: (platform: Platform, member: Person) => boolean): Mark {
  const mark: Mark = (_, next) => next();
  alsoFor.set(mark, may);
  return mark;
}

/** This route takes what is sent piece by piece, and looks after its size by itself. */
export const inPieces: Mark = (_, next) => next();

/** What stands before the handler of the route that will answer. */
function marksOf(asked: Asked): object[] {
  // What is there for a whole area of the site is registered for all methods.
  const [own, ...others] = matchedRoutes(asked).filter(({ method }) => method !== 'ALL');
  return own ? [own, ...others.filter(({ path }) => path === own.path)].map(({ handler }) => handler) : [forGuests];
}

export const letIn =
  (platform: Platform): MiddlewareHandler<AskedWith> =>
  async (asked, next) => {
    const marks = marksOf(asked);
    const isForGuests = marks.includes(forGuests);
    if (!isForGuests) {
      const member = memberLetIn(asked, platform, marks);
      if (isVisit(asked) && !member && !mayVisit(asked, platform)) return toSignIn(asked);
      const person = member ?? requirePerson(asked, platform);
      refuseFromOthersPage(asked, person, member ? 'member' : sessionKind(asked));
      asked.set('person', person);
    }
    // Members wait behind themselves on pages for guests too, not behind all who come from the same address.
    const asker = (): string => (asked.get('person') ?? signedIn(asked, platform, sessionKind(asked)))?.id ?? addressOf(asked);
    const work = (): Promise<void> => doneFor(asker, next);
    const isInPieces = marks.includes(inPieces);
    if (isInPieces || isQuestion(asked)) {
      await work();
      if (isInPieces || !isForGuests) keepFromOthers(asked);
      return;
    }
    const maxSize = marks.map((mark) => limits.get(mark)).find(Boolean) ?? (isForGuests ? FROM_ANYBODY : FROM_MEMBERS);
    const refusal = await bodyLimit({ maxSize, onError: () => refuse(413, 'This is too large.') })(asked, work);
    if (!isForGuests) keepFromOthers(asked);
    return refusal;
  };

/** The member who may use an administrators' route. The administration's own pages name their session, which may be somebody else's. */
function memberLetIn(asked: Asked, platform: Platform, marks: readonly object[]): Person | undefined {
  const may = marks.map((mark) => alsoFor.get(mark)).find(Boolean);
  const member = may && !asksAsAdministrator(asked) ? signedIn(asked, platform, 'member') : undefined;
  return member && !member.isAdmin && may?.(platform, member) ? member : undefined;
}

const addressOf = ({ env }: Asked): string => env?.incoming?.socket.remoteAddress ?? '';

/**
 * A page that was opened for somebody else changes nothing for the person who has signed in beside it since. Routes for guests that act
 * for a signed-in person ask this themselves.
 */
export function refuseFromOthersPage(asked: Asked, { id, name }: Person, kind = sessionKind(asked)): void {
  const session = writtenOwners({ [kind]: id });
  asked.header(OWNER_HEADER, session);
  if (isQuestion(asked) || !isAnothers(asked.req.header(OWNER_HEADER) ?? '', session)) return;
  refuse(412, `This page was opened for somebody else, and ${name} is signed in now. Nothing was sent or changed.`);
}

/** Browsers step back to an answer that they kept without asking again, also after its person has signed out. */
function keepFromOthers(asked: Asked): void {
  // The framework's own way copies the whole answer for each of these.
  const { headers } = asked.res;
  if (!headers.has('Cache-Control')) headers.set('Cache-Control', 'no-store');
  if (!headers.get('Vary')?.includes('Cookie')) headers.append('Vary', 'Cookie');
}

/** It brings nothing, and changes nothing. */
const isQuestion = ({ req }: Asked): boolean => req.method === 'GET' || req.method === 'HEAD';

/** Somebody opens a page, rather than a page asking for something. */
export const isVisit = ({ req }: Asked): boolean => req.method === 'GET' && !!req.header('Accept')?.includes('text/html');

function mayVisit(asked: Asked, platform: Platform): boolean {
  const kind = sessionKind(asked);
  const person = signedIn(asked, platform, kind);
  return !!person && (kind === 'member' || person.isAdmin);
}

/** A member who opens an administrators' page signs in there as somebody else. */
export function toSignIn(asked: Asked): Response {
  const { pathname, search } = new URL(asked.req.url);
  const another = sessionKind(asked) === 'admin' ? 'another=1&' : '';
  return asked.redirect(`/register?${another}next=${encodeURIComponent(pathname + search)}#login`);
}
