// What the editor's modules ask of each other without knowing one another. Each fills its own places when it is installed; a place that
// nobody has filled does nothing: `hub.drawProps?.()`.
import type { RepositoryDocument } from './rules/answers.ts';
import type { ShopBlock } from './rules/record.ts';

interface EditorHub {
  /** Draws the page and what stands beside it. */
  draw(): void;

  /** The properties of the chosen block, or of the page. */
  drawProps(): void;
  drawScratchpad(): void;
  /** Leads to the words of the chosen block, where it has any. */
  writeWords(): void;

  /** The bar of the shop's pages. */
  drawPages(): void;

  drawRepository(): void;
  /** Reads the repository again; the page on the screen stays. */
  readRepository(): Promise<void>;
  /** Opens a folder of the repository's documents. */
  openFolder(id: string): void;
  /** Shows which of the repository's pictures are ticked. */
  markTicks(): void;
  /** Puts a picture into a viewer, or takes it out. */
  tick(viewer: ShopBlock, path: string, isOn: boolean): void;
  /** Chooses a picture for the assistant. */
  choosePicture(path: string): void;
  /** Shows how much of the repository the assistant has studied. */
  readStudy(): Promise<void>;
  /** Offers the way back from the assistant's layout, where there is one. */
  offerUndo(): void;
  /** Lets a document's name be written where it stands. */
  nameDocument(document: RepositoryDocument, shownName: HTMLElement): void;
  /** Opens the repository large over the page, or puts it back into its column. */
  showLarge(isLarge: boolean): void;

  /** Puts files into the repository; with a documents wall, onto that too. */
  upload(files: readonly File[], into?: ShopBlock): Promise<void>;
  /** The repository folder of a documents wall, made when it has none; empty when that failed. */
  wallFolder(wall: ShopBlock): Promise<string>;
  /** Waits for the folders that walls of this page are getting just now. */
  foldersMade(): Promise<unknown>;
  /** The same, and opens the folder. */
  hang(wall: ShopBlock): Promise<void>;
  /** Sees to it that these documents have a picture of their first page; without any, those on the page's walls. */
  drawCovers(documents?: readonly string[]): Promise<void>;
}

export const hub: Partial<EditorHub> = {};
