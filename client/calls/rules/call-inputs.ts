// How a call page was opened, and what follows from it.

interface CallInputs {
  /** The call's code or an invitation's own. */
  token: string;
  /** An invited guest writes with a member, with the camera off. */
  isPrivateChat: boolean;
  /** In the wall of an office room, which joins and leaves for it. */
  isWall: boolean;
  /** A window of its own, which ends with the call. */
  isOwnWindow: boolean;
  /** A call of the messenger: its chat window listens, and it ends once the others have gone. */
  isFromChat: boolean;
  /** It was accepted or begun elsewhere: it does not ring, and joins at once. */
  isAnswered: boolean;
  /** Who is called, until they come. */
  called?: { name: string };
  /** The picture of the one whom the call is with; empty when there is none. */
  face: string;
  /** The outgoing call that still rings. */
  ringId: string;
  name: string;
  inDeskWindow: boolean;
  returnToChat: boolean;
}

interface OpenedAs {
  address: URL;
  token: string;
  isPrivateChat: boolean;
  /** On this device, a moment ago. A link alone may say what it likes: nobody is seen, heard or shown by it. */
  isAnswered: boolean;
  /** The page was loaded again in the midst of the call. */
  goesOn: boolean;
}

const NAME_LENGTH = 80;
export const shownName = (name: string | null | undefined): string => [...(name ?? '').trim()].slice(0, NAME_LENGTH).join('');

export function callInputs({ address, token, isPrivateChat, goesOn, ...opened }: OpenedAs): CallInputs {
  const query = address.searchParams;
  const is = (name: string): boolean => query.get(name) === '1';
  const isWall = is('wall');
  const isFromChat = is('messages') && !isWall;
  const isAnswered = is('answered') && opened.isAnswered && !isWall && !isPrivateChat;
  const isMeant = isAnswered || goesOn;
  const calling = isMeant && !isWall ? shownName(query.get('calling')) : '';
  const ringId = query.get('ring') ?? '';
  return {
    token,
    isPrivateChat,
    isWall,
    isOwnWindow: is('own') && !isWall,
    isFromChat,
    isAnswered,
    called: calling ? { name: calling } : undefined,
    face: isMeant ? ownPath(query.get('face') ?? '', address.origin) : '',
    ringId: isFromChat && calling && /^[0-9a-f-]{36}$/.test(ringId) ? ringId : '',
    name: shownName(query.get('name')),
    inDeskWindow: is('window'),
    returnToChat: is('returnToChat'),
  };
}

const ownPath = (path: string, origin: string): string =>
  path.startsWith('/') && !path.startsWith('//') && URL.canParse(path, origin) && new URL(path, origin).origin === origin ? path : '';

/** What stands for somebody without a picture. */
export function initialsOf(name: string): string {
  const words = name.split(/\s+/).filter(Boolean).slice(0, 2);
  return words.map((word) => [...word][0]!.toUpperCase()).join('') || '?';
}
