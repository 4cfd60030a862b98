// Where the bank stands: as a page, in a window of its own, or in a frame of another page, which then closes and sizes it.
import { bank } from './page.ts';

const query = new URLSearchParams(location.search);
const isFramed = window !== window.top;
const from = query.get('from') ?? '';

/** Who may take a paper of the bank into a new e-mail. */
export const placeOfBank = (): { isDeskWindow: boolean; host: string } => ({
  isDeskWindow: isFramed && from === 'window',
  host: query.get('own') === '1' ? (query.get('host') ?? '') : '',
});

function tellHeight(): void {
  document.documentElement.dataset.grows = '';
  const tell = (): void => {
    const height = Math.ceil(bank.root.getBoundingClientRect().height);
    window.parent.postMessage({ source: 'zunt-bank', type: 'height', height }, location.origin);
  };
  tell();
  new ResizeObserver(tell).observe(bank.root);
}

function leave(): void {
  if (bank.back) window.zuntLeaveWindow?.('/admin');
  else if (query.get('own') === '1' || from === 'app') window.zuntLeaveWindow?.('/?app=1&view=mail');
  else window.zuntGoBack?.(`/marketplace/hall/${encodeURIComponent(bank.division)}`);
}

/** What lies open around the bank's window stays while people look at another bank: staff at their own, in a window beside it. */
function targetOf({ pathname }: HTMLAnchorElement): string {
  if (from !== 'window' || !pathname.startsWith('/marketplace/hall/')) return '_top';
  return bank.back ? '_blank' : '_self';
}

export function fitIntoPlace(): void {
  const close = bank.root.querySelector<HTMLButtonElement>('[data-close]')!;
  close.hidden = isFramed;
  close.addEventListener('click', leave);
  const isPart = from === 'app' || from === 'admin';
  // The controls of a panel lie over its page's top right corner.
  bank.root.classList.toggle('in-panel', isFramed && !isPart);
  if (isFramed && (isPart || from === 'window')) for (const link of bank.root.querySelectorAll('a')) link.target ||= targetOf(link);
  if (isFramed && isPart) tellHeight();
  if (isFramed && from === 'app') bank.root.querySelector<HTMLElement>('.bk-logo')!.hidden = true;
}
