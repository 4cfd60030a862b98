// Whether the phone's or tablet's page is the seller's own, or only shown as the screen rule would start it. What is only shown is
// never saved.
import { startAround } from '../rules/geometry.ts';
import { copyPage, type Screen, type ShopBlock, type ShopPageDraft } from '../rules/record.ts';
import { ZUNT_SCREENS } from '../rules/screen-rule.ts';
import { onCanvas, state, view } from '../working-record.ts';
import { isDragged } from './drag-time.ts';

/** The page record for which a screen is only proposed. */
let proposed: { page: ShopPageDraft; screen: Screen } | undefined;

/** Gives every block a place on the screen that is shown. One that is only proposed follows the page: longer words need more room. */
export function ensureScreen(): void {
  const { screen, page } = state;
  if (!screen) return;
  const shown = onCanvas();
  if (!arranged() && !isDragged()) for (const block of shown) delete block[screen];
  if (!shown.some((block) => block[screen])) proposed = { page, screen };
  if (shown.every((block) => block[screen])) return;
  const { at } = ZUNT_SCREENS.screenLayout(shown, screen);
  for (const block of shown) block[screen] ??= { ...at.get(block.id)! };
}

export const arranged = (): boolean => proposed?.page !== state.page || proposed.screen !== state.screen;

/** What is shown becomes the page's own, because something was changed there. */
export function arrange(): void {
  if (!arranged()) proposed = undefined;
}

/** Another window has arranged the screen that is only proposed here. */
export function acceptArrangement(page: ShopPageDraft): void {
  if (proposed && page.blocks.some((block) => block[proposed!.screen])) proposed = undefined;
}

function withoutScreen(page: ShopPageDraft, screen: Screen): ShopPageDraft {
  return {
    ...page,
    blocks: page.blocks.map((block) => {
      const { [screen]: _, ...rest } = block;
      return rest;
    }),
  };
}

/** A copy of the page in the form in which it is saved. */
export function kept(): ShopPageDraft {
  const page = proposed?.page === state.page ? withoutScreen(state.page, proposed.screen) : state.page;
  return copyPage(page);
}

/** Leaves a screen: one that was only looked at keeps nothing. */
export function forgetProposal(next: string): void {
  if (!proposed || proposed.screen === next) return;
  if (proposed.page === state.page) for (const block of state.page.blocks) delete block[proposed.screen];
  proposed = undefined;
}

/** Gives a block that comes onto the page its place on the phone or tablet that is shown. */
export function putOnScreen(block: ShopBlock, x: number, y: number): void {
  const { screen, width } = view();
  if (!screen) return;
  const start = ZUNT_SCREENS.screenStart([{ ...block, parked: false }], screen)[block.id]!;
  block[screen] = startAround(start, { x, y }, width);
  arrange();
}
