// Brings the editor of a shop's pages to life: first everything that listens, then the page's first reading.
// `canvas/` is the page being designed, `properties/` and `repository/` stand beside it, `pages/` holds the ways to other pages and to
// visitors, `saving/` keeps all of it. They share one record (`working-record.ts`) and reach each other through `hub.ts`.
import { bindStudy } from './assistant/art-study.ts';
import { bindAssistant } from './assistant/assistant.ts';
import { bindCanvas } from './canvas/canvas-drag.ts';
import { bindScreens } from './canvas/screens.ts';
import { followNews } from './news.ts';
import { openEditor } from './opening.ts';
import { drawBelow } from './pages/below.ts';
import { bindDevicePreview } from './pages/device-preview.ts';
import { bindGoingLive } from './pages/going-live.ts';
import { bindOtherShops } from './pages/other-shops.ts';
import { bindPages } from './pages/pages-bar.ts';
import { bindBlockKeys } from './properties/block-keys.ts';
import { bindProperties } from './properties/properties.ts';
import { bindScratchpad } from './properties/scratchpad.ts';
import { provideLargePicture } from './repository/large-picture.ts';
import { bindRepository } from './repository/repository.ts';
import { bindUpload } from './repository/upload.ts';
import { bindWalls } from './repository/walls.ts';
import { bindUndo } from './saving/earlier.ts';
import { followOtherWindows } from './saving/other-windows.ts';
import { bindSaving } from './saving/saving.ts';
import { bindSectionSaves } from './saving/section-saves.ts';
import { followLeaving } from './saving/unsaved.ts';

export function startShopEditor(): void {
  bindSaving();
  bindSectionSaves();
  followLeaving();
  followOtherWindows();
  bindCanvas();
  // Before the keys of the blocks: while the repository is large, Escape is its own.
  bindRepository();
  bindUpload();
  provideLargePicture();
  bindWalls();
  bindAssistant();
  bindUndo();
  bindStudy();
  bindProperties();
  bindScratchpad();
  bindBlockKeys();
  bindScreens();
  bindPages();
  bindOtherShops();
  bindGoingLive();
  bindDevicePreview();
  followNews();
  void openEditor();
  void drawBelow();
}
