// The chats in the column can give their place to another page, such as an invitation by a link. Here they come back.
import { pageIn } from '#windows/frames.ts';
import { $ } from './dom.ts';

/** The other page that the column shows; none while it shows the chats, or a page that is still on its way. */
function otherPage(): Window | undefined {
  const page = pageIn($('#columnFrame'));
  return page && page.location.href !== 'about:blank' && !/[?&]embed=messages\b/.test(page.location.search) ? page : undefined;
}

const showChatsAgain = (page: Window): void => page.location.replace($('#columnFrame').src);

/** Tells whether the chats were not there; a call that runs in their place stays. */
export function bringChatsBack(): boolean {
  const page = otherPage();
  const isInCall = !!page?.document.querySelector('#room:not([hidden])');
  if (page && !isInCall) showChatsAgain(page);
  return !!page;
}

export function installColumnChats(): void {
  addEventListener('message', ({ origin, source, data }: MessageEvent<{ source?: string; type?: string } | null>) => {
    const page = otherPage();
    if (origin === location.origin && page && source === page && data?.source === 'zunt-window' && data.type === 'done')
      showChatsAgain(page);
  });
}
