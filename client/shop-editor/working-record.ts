// What the editor works on: one record for the page that is open, read and written by all its modules.
import { config } from './config.ts';
import type {
  RepositoryDocument,
  RepositoryFolder,
  RepositoryPicture,
  SavedPage,
  ShopCarousel,
  ShopPageEntry,
  ShopProduct,
} from './rules/answers.ts';
import { shopAddress as addressOf } from './rules/content.ts';
import type { View } from './rules/geometry.ts';
import { emptyPage, onPage, type ShopBlock, type ShopPageDraft, type ShownScreen } from './rules/record.ts';

interface EditorState {
  /** The page that is open; empty is the front page. */
  pageSlug: string;
  pages: ShopPageEntry[];
  /** The page on the screen. Replaced as a whole only when another is opened or laid out. */
  page: ShopPageDraft;
  /** The server's draft, as it last answered. */
  saved: ShopPageDraft | undefined;
  /** The same, as far as this window has taken it in: what others changed where it has changed something itself is still open. */
  known: ShopPageDraft | undefined;
  version: number | undefined;
  repository: ShopProduct[];
  carousels: ShopCarousel[];
  pictures: RepositoryPicture[];
  documents: RepositoryDocument[];
  folders: RepositoryFolder[];
  repositoryKind: 'pictures' | 'documents';
  folder: string;
  ticked: string[];
  picturesShown: number;
  selected: string;
  screen: ShownScreen;
  live: SavedPage['live'];
  liveAt: string;
  draftAt: string;
  query: string;
  chosenPictures: string[];
  large: boolean;
  /** The text whose entrance plays now, because it was just chosen. */
  playing: string;
}

export const state: EditorState = {
  pageSlug: new URLSearchParams(location.search).get('page') ?? '',
  pages: [],
  page: emptyPage(),
  saved: undefined,
  known: undefined,
  version: undefined,
  repository: [],
  carousels: [],
  pictures: [],
  documents: [],
  folders: [],
  repositoryKind: 'pictures',
  folder: '',
  ticked: [],
  picturesShown: 48,
  selected: '',
  screen: '',
  live: undefined,
  liveAt: '',
  draftAt: '',
  query: '',
  chosenPictures: [],
  large: false,
  playing: '',
};

/** The screen that is shown, with the width of its page in units. */
export const view = (): View => ({ screen: state.screen, width: state.screen ? config.screens[state.screen] : config.width });

export const find = (id: string): ShopBlock | undefined => state.page.blocks.find((block) => block.id === id);
export const onCanvas = (): ShopBlock[] => onPage(state.page.blocks);

export const product = (slug: string | undefined): ShopProduct | undefined => state.repository.find((one) => one.slug === slug);
export const docOf = (id: string): RepositoryDocument | undefined => state.documents.find((one) => one.id === id);

/** Where the picture of a document's first page is; empty while there is none. */
export const coverOf = ({ id, cover }: RepositoryDocument): string =>
  cover && `${config.api}/documents/${encodeURIComponent(id)}/cover?v=${encodeURIComponent(cover)}`;

/** The open page, as the routes of the editor are told. */
export const here = (): string => (state.pageSlug ? `?page=${encodeURIComponent(state.pageSlug)}` : '');

/** Asks for a page without the repository. */
export const pageAlone = (page = here()): string => `${page}${page ? '&' : '?'}only=page`;

export const shopAddress = (slug = ''): string => addressOf(config.seller.id, slug);

export const uid = (): string =>
  Array.from(crypto.getRandomValues(new Uint8Array(6)), (byte) => byte.toString(16).padStart(2, '0')).join('');
