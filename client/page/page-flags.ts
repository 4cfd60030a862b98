// In which kind of window this page runs. Fixed when it loads: a page that needs other flags is loaded again.

export interface PageFlags {
  /** The feature this window shows; empty in the full client. */
  embed: string;
  /** Opened as a window of its own. */
  ownFrame: boolean;
  /** A feature's window shown in a frame of another page. */
  inPage: boolean;
  /** The page around takes "open-window" requests. */
  onDesk: boolean;
  chatWindow: boolean;
  /** The chat column of the office desk. */
  cockpitPart: boolean;
  chatFloating: boolean;
  /** A meeting started here opens in the page around. */
  chatMeetingInPage: boolean;
}

export function pageFlags(query: URLSearchParams, framed: boolean): PageFlags {
  const embed = query.get('embed') ?? '';
  const ownFrame = query.get('window') === '1';
  const inPage = embed !== '' && ownFrame && framed;
  const chatWindow = embed === 'messages';
  const chatFloating = chatWindow && inPage && query.get('float') === '1';
  return {
    embed,
    ownFrame,
    inPage,
    onDesk: ownFrame && framed && query.get('desk') === '1',
    chatWindow,
    cockpitPart: chatWindow && framed && query.get('desk') === '1' && query.get('cockpit') === 'one',
    chatFloating,
    chatMeetingInPage: inPage && (!chatFloating || query.get('room') === '1'),
  };
}

export const launchQuery: URLSearchParams = new URLSearchParams(location.search);

export const thisPage: PageFlags = pageFlags(launchQuery, window !== window.top);

export const {
  embed: APP_EMBED,
  ownFrame: APP_OWN_FRAME,
  inPage: APP_IN_PAGE,
  onDesk: APP_ON_DESK,
  chatWindow: CHAT_WINDOW,
  cockpitPart: COCKPIT_PART,
  chatFloating: CHAT_FLOATING,
  chatMeetingInPage: CHAT_MEETING_IN_PAGE,
} = thisPage;
