// What the editor and the server say to each other.

import type { Change } from '#page/rules/record-changes.ts';
import type { ShopPageDraft } from './record.ts';

type Pairs = readonly (readonly [value: string, label: string])[];

/** Written by the server into the page. */
export interface RoraZaderodConfig {
  /** The base address of the editor's routes. */
  api: string;
  width: number;
  types: Pairs;
  tools: Pairs;
  seller: { id: string; name: string };
  /** All that the person looks after, this one among them. */
  shops?: readonly { id: string; name: string }[];
  screens: { phone: number; tablet: number };
  maxHeld: number;
  maxPages: number;
  entrances: readonly string[];
  atATime: number;
  scrolls: Pairs;
  linked: readonly string[];
  wallColumns: number;
  wallRows: number;
  fonts: Pairs;
  arts: Pairs;
  motions: Pairs;
}

export interface ShopProduct {
  slug: string;
  name: string;
  images: string[];
  price: number;
  currency: string;
  /** The address of its 3D model; empty for none. */
  model: string;
  documents: string[];
  variants: { id: string; name: string; available: boolean }[];
}
export interface ShopCarousel {
  id: string;
  title: string;
  picture: string;
}
export interface RepositoryPicture {
  path: string;
  name: string;
  folders: string[];
}
export interface RepositoryDocument {
  id: string;
  name: string;
  folders: string[];
  /** A mark of its first page's picture; empty while there is none. */
  cover: string;
  pdf: boolean;
  excerpt?: string;
  /** Of the file's own name, such as ".docx". */
  ending?: string;
}
export interface RepositoryFolder {
  id: string;
  name: string;
  kind: string;
}
export interface ShopPageEntry {
  slug: string;
  name: string;
  /** Stands on its own: no arrow leads to it. */
  extra: boolean;
}

export interface ShopLists {
  repository: ShopProduct[];
  carousels: ShopCarousel[];
  pictures: RepositoryPicture[];
  documents: RepositoryDocument[];
  folders: RepositoryFolder[];
  pages: ShopPageEntry[];
}

/** A page's two copies. */
export interface SavedPage {
  draft: ShopPageDraft;
  live?: ShopPageDraft | null;
  liveAt?: string;
  draftAt?: string;
  /** Counts the page's saves, so that a window notices those of another. */
  version?: number;
}
export type ShopEditorState = SavedPage & Partial<ShopLists>;

/** A save: the page, and what was changed on it since the window read it. */
export interface PageSave {
  page?: ShopPageDraft;
  changes?: readonly Change[];
}

/** How the assistant's layout came to be. */
export interface LayoutNote {
  /** `Z.U.N.T`, `none` when nothing was changed, or anything else for the standard layout. */
  composedBy: string;
  /** Why the assistant did not do it itself. */
  reason: string;
  /** The decorations that it painted into the repository. */
  created: string[];
  unpainted: string;
  /** The draft whose place the layout has taken. */
  replaced?: ShopPageDraft;
}
export type LayoutAnswer = ShopEditorState & LayoutNote;

/** What the assistant knows of the shop's pictures. */
export interface StudyState {
  studying: boolean;
  done: number;
  todo: number;
  known: number;
  total: number;
  reason: string;
  fresh: boolean;
  profile: string;
  /** Newest first. */
  readings: { slug: string; headline: string; summary: string }[];
}
