// Private or Admin: which of the two a device is signed in as, and the way to the other side. Pages place it before an element.
import { h } from '#ui/h.ts';
import { isPlainPress } from '#ui/is-plain-press.ts';

export interface AccountState {
  /** Signed in on this device. */
  private: boolean;
  admin: boolean;
  /** The side of this page. */
  active?: string;
  /** The private side's address, when that is a shop. */
  home?: string;
}

declare global {
  interface Window {
    /** Draws the switch before an element, in place of the one there; without a state it goes. */
    zuntAccountSwitch?(
      anchor: Element | null,
      state: AccountState | null,
      options?: { white?: boolean },
      doc?: Document,
    ): HTMLElement | null;
  }
  interface Element {
    __zuntAccountSwitch?: HTMLElement;
  }
}

const SHOP = '/marketplace/shop/';
const OPEN_PRIVATE = '/admin/open-user-platform';
const SIGN_IN_AS_ADMIN = '/register?another=1&next=%2Fadmin#login';

export function mountAccountSwitch(
  anchor: Element | null,
  state: AccountState | null,
  { white = false }: { white?: boolean } = {},
  doc: Document = document,
): HTMLElement | null {
  if (!anchor?.parentElement) return null;
  const shown = anchor.__zuntAccountSwitch;
  if (!state) {
    shown?.remove();
    delete anchor.__zuntAccountSwitch;
    return null;
  }
  const onAdmin = state.active === 'admin';
  const home = String(state.home ?? '').startsWith(SHOP) ? state.home! : OPEN_PRIVATE;
  const control = h(
    'span',
    { class: 'zunt-account-switch', 'data-account-switch': '', role: 'group', 'aria-label': 'Private or Admin', 'data-white': white },
    side('Private', state.private, onAdmin && home),
    side('Admin', state.admin, !onAdmin && (state.admin ? '/admin' : SIGN_IN_AS_ADMIN)),
  );
  // The page asks each time that somebody comes back to it, often by pressing just here.
  if (shown?.isConnected && shown.isEqualNode(control)) return shown;
  shown?.remove();
  control.addEventListener('click', (event) => {
    const link = (event.target as Element).closest('a[href]');
    if (!link || !isPlainPress(event)) return;
    // The page is on its way out: a second press changes nothing.
    if (control.ariaBusy === 'true') event.preventDefault();
    else control.ariaBusy = 'true';
  });
  anchor.before(doc.adoptNode(control));
  anchor.__zuntAccountSwitch = control;
  return control;
}

/** The current side leads nowhere. */
function side(label: string, signedIn: boolean, address: string | false): HTMLAnchorElement {
  const said = `${label}: ${signedIn ? '' : 'not '}signed in on this device`;
  return h(
    'a',
    { class: 'zunt-account-side', 'data-side': label.toLowerCase(), href: address, 'aria-current': !address && 'true', title: said },
    h('span', { class: 'zunt-account-light', 'aria-hidden': 'true', 'data-on': signedIn }),
    label,
  );
}

window.zuntAccountSwitch ??= mountAccountSwitch;
