// Services of the bank that are pages of their own, each in its window.
import { placeOfBank } from './host.ts';
import { askHost } from './host-answers.ts';
import { bank } from './page.ts';
import { say } from './status-line.ts';

const CARD_TILES = new Set(['cards', 'artsofcards', 'cashload']);
const CARD_WINDOW = { width: 1240, height: 900 };

/** The page around the bank may have the card suite open already. */
export async function openCards(): Promise<void> {
  if (placeOfBank().isDeskWindow && (await askHost({ type: 'cards' }, 'cards-opened'))) return;
  window.zuntDesktopWindow?.('/marketplace/hall/holvant/card-suite?from=window', { name: 'cards', title: 'Cardwright', ...CARD_WINDOW });
}

/** Where a card's look is chosen. */
export function openCardComposer({ id }: { id: string }): void {
  const query = new URLSearchParams({ from: 'window', bank: bank.division, bankCard: id });
  window.zuntDesktopWindow?.(`/marketplace/hall/holvant/card-suite?${query}`, { name: 'cards', title: 'Cardwright', ...CARD_WINDOW });
}

function openTransferDesk(): void {
  const look = { name: 'ip-to-ip-transfer', title: 'IP-to-IP Transfer Server', width: 1380, height: 940, separate: true };
  if (window.zuntDesktopWindow?.(`/admin/bank/${encodeURIComponent(bank.division)}/direct-transfer`, look)) return;
  say('The browser blocked the transfer window. Allow this window, then select IP-to-IP Transfer Server again.', true);
}

/** Opens the page of a tile that has one. False when the tile is a screen of the bank. */
export function openOwnPage(tile: string): boolean {
  if (CARD_TILES.has(tile)) void openCards();
  else if (tile === 'cardmanagement') {
    window.zuntDesktopWindow?.('/admin/bank/holvant/cards', { name: 'cardmanagement', title: 'Card management', ...CARD_WINDOW });
  } else if (tile === 'transferdesk' && bank.back) openTransferDesk();
  else return false;
  return true;
}
