// Brings the editor to life: first everything that listens, then the page's first reading.
import { bindStudy } from './art-study.ts';
import { bindAssistant } from './assistant.ts';
import { drawBelow } from './below.ts';
import { bindBlockKeys } from './block-keys.ts';
import { bindCanvas } from './canvas-drag.ts';
import { bindDevicePreview } from './device-preview.ts';
import { bindGoingLive } from './going-live.ts';
import { provideLargePicture } from './large-picture.ts';
import { followNews } from './news.ts';
import { openEditor } from './opening.ts';
import { followOtherWindows } from './other-windows.ts';
import { bindPages } from './pages-bar.ts';
import { bindProperties } from './properties.ts';
import { bindRepository } from './repository.ts';
import { bindSaving } from './saving.ts';
import { bindScratchpad } from './scratchpad.ts';
import { bindScreens } from './screens.ts';
import { bindSectionSaves } from './section-saves.ts';
import { followLeaving } from './unsaved.ts';
import { bindUpload } from './upload.ts';
import { bindWalls } from './walls.ts';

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
  bindStudy();
  bindProperties();
  bindScratchpad();
  bindBlockKeys();
  bindScreens();
  bindPages();
  bindGoingLive();
  bindDevicePreview();
  followNews();
  void openEditor();
  void drawBelow();
}
