// What each tile of the bank shows. A screen stands in a folder of its own and is loaded when its tile is first pressed.
import { LostModule } from '#page/waiting/bring-files.ts';
import { bank, render } from './page.ts';

/** Draws a screen's parts from `bank.data`, again with every answer; see `fill` for what stays. */
export type Screen = () => HTMLElement[];

const SCREENS: Record<string, () => Promise<{ screen: Screen }>> = {
  accounts: () => (bank.back ? import('./customers/screen.ts') : import('./own-accounts/screen.ts')),
  money: () => import('./money/screen.ts'),
  sponsor: () => import('./sponsor/screen.ts'),
  treasury: () => import('./treasury/screen.ts'),
  holdings: () => import('./holdings/screen.ts'),
  ledger: () => import('./ledger/screen.ts'),
  documents: () => import('./documents/screen.ts'),
  portfolio: () => (bank.back ? import('./securities/desk.ts') : import('./securities/screen.ts')),
  crypto: () => (bank.back ? import('./crypto/administration.ts') : import('./crypto/screen.ts')),
  stockexchange: () => import('./securities/price-board.ts'),
  pos: () => import('./pos/screen.ts'),
};

const loaded = new Map<string, Screen>();

export const hasScreen = (tile: string): boolean => Object.hasOwn(SCREENS, tile);

/** The screen of a tile, once it is there; the page is drawn again then. Fails with words for the person. */
export function screenOf(tile: string, failed: (why: Error) => void): Screen | undefined {
  const key = `${bank.back} ${tile}`;
  const screen = loaded.get(key);
  if (screen) return screen;
  SCREENS[tile]!().then(
    (module) => {
      loaded.set(key, module.screen);
      render();
    },
    (why) => failed(why instanceof LostModule ? why : new Error('This page could not be loaded. Check your connection and try again.')),
  );
  return undefined;
}
