// Brings the editor to life: first everything that listens, then the page's first reading.
import { bindCanvas } from './canvas-drag.ts';
import { openEditor } from './opening.ts';
import { bindSaving } from './saving.ts';
import { bindScreens } from './screens.ts';

export function startShopEditor(): void {
  bindSaving();
  bindCanvas();
  bindScreens();
  void openEditor();
}
