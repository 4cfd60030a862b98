// What stands on `window` for every page of the site. Pages are built apart and scripts of other releases share a tab, so the
// desk, the close guard and the launcher exist once in a window and are reached through these names. Any of them may be absent.
import type { DesktopApp } from './apps/app-bridges.ts';
import type { Edge } from './rules/geometry.ts';

declare global {
  interface Window {
    /** The floating desk of this window. A framed page has none and asks the page around it. */
    zuntWindows?: Desk;
    /** Opens one of the site's pages as a window of its own. Anything but true means that none opened: show it another way. */
    zuntDesktopWindow?(path: string, options?: LaunchOptions): boolean | null;
    /** The desktop app's bridge that hosts this page, or null in a browser. */
    zuntNativeDesktop?(): DesktopApp | null;
    /** Is this the top window of an installed web app on a computer? */
    zuntInstalledDesk?(): boolean;
    /** The close guard of this window. */
    zuntWindowClose?: CloseGuard;
    /** Of the outermost page: what is written in its chats and may lie on no device. It outlasts them, and goes with its person. */
    zuntUnkeptWords?: Map<string, UnkeptWords>;
    /** Sizes the windows that float in this page, and lifts its dialogs out of a panel. */
    zuntWindowFrame?: WindowFrame;
    /** Set by pages that show what a closed window had to say; on others the desk does. */
    zuntShowsNotices?: boolean;
    /** Set by the main client: opens one of its areas for the window that asks. True when nothing further is to be done. */
    zuntWindowGoto?(area: string, asking: { remove(): void }): boolean;

    /** True when the page before in this window is another page of the site. */
    zuntPageBefore?(): boolean;
    /** Steps back to that page, else goes to the fallback and answers false. */
    zuntGoBack?(fallback: string): boolean;
    /** Closes the window, or goes back where the browser refuses. */
    zuntLeaveWindow?(fallback: string): void;
    /**
     * Of the outermost page: lets a phone's Back undo what was opened in any of its windows. Gives what is called when that closed otherwise,
     * with the frame when its page goes. What is behind something else is undone after that.
     */
    zuntBackSteps?(undo: () => void, frame?: Element | null, isBehind?: () => boolean): (left?: HTMLIFrameElement) => void;
    /** The window of this frame came forward: Back undoes what is open in it, and then the window, before anything else. */
    zuntBackFirst?(frame: HTMLIFrameElement): void;
  }
}

/** Half-written words of a chat, with those that an edit took the place of, and edits that could not be made. */
interface UnkeptWords {
  text: string;
  before?: string;
  above?: readonly unknown[];
}

/** A page of the site in a frame that floats over another. */
export interface Panel extends HTMLElement {
  /** How many documents its frame has shown, less reloads and steps back. */
  loads: number;
  /** When its page last said that it stepped back by itself; 0 while an answer is awaited. */
  stepped: number;
  unfold(): void;
  markStepped(): void;
}

export interface PanelOptions {
  title?: string;
  /** Without a bar: the page's own header moves it. */
  bare?: boolean;
  /** At the right edge, as high as the screen. */
  dock?: boolean;
  /** In the size asked for; any other panel has the desk's own size. */
  floating?: boolean;
  width?: number;
  height?: number;
  controls?: boolean;
  /** Nobody asked for it: whoever writes keeps the keyboard. */
  byItself?: boolean;
  /** It lies over everything, whatever is used. */
  onTop?: boolean;
}

export interface DetachOptions {
  width?: number;
  height?: number;
  /** Addresses of the sheets that the element needs in its new window. */
  styles?: string[];
  onRestore?(): void;
}

export interface Desk {
  /** The panel; true or false when the desktop app made or refused a window; null when the address may not be opened. */
  open(key: string, link: string, options?: PanelOptions): Panel | boolean | null;
  /** Lifts an element of this page into a small window above all others; null when it stays where it is. */
  detach(key: string, element: HTMLElement, options?: DetachOptions): Promise<Window | null>;
  front(panel: Panel): void;
  /** Fits a panel, or all, to the part of the screen that is seen. */
  fitSeen(panel?: Panel): void;
  /** Takes a message of the panel's page as if it had come by itself. */
  relay(panel: Panel, message: DeskMessage): void;
  readonly layer: HTMLElement;
}

export interface LaunchOptions extends PanelOptions {
  /** One window for each name and address. */
  name?: string;
  separate?: boolean;
}

/** What a page in a frame and the page around it tell each other, always within one origin. */
export interface DeskMessage {
  source?: string;
  type?: string;
  [field: string]: unknown;
}

/** Where a window and the pointer stood when a side or corner was taken. */
export interface ResizeStart {
  dir: Edge;
  x: number;
  y: number;
  left: number;
  top: number;
  w: number;
  h: number;
}

export interface WindowFrame {
  /** Lets a dialog float over the whole screen: it stands in the outermost page of this site until it closes, and in `roots` as long. */
  mountDialog(dialog: HTMLDialogElement, roots: Map<Element, ShadowRoot>): void;
  /** Gives a window sides and corners to size it by; none on a phone. */
  attach(win: HTMLElement | null): void;
  begin(win: HTMLElement, dir: Edge, pointer: { clientX: number; clientY: number }): ResizeStart;
  /** Sizes a window for a pointer that went so far since the start. */
  step(win: HTMLElement, start: ResizeStart, dx: number, dy: number): void;
  place(win: HTMLElement, width: number, height: number, left: number, top: number): void;
  /** Was its size chosen by hand? Then it keeps it. */
  sized(win: HTMLElement): boolean;
  /** On a phone windows stand still. */
  phone(): boolean;
}

type Scope = Document | HTMLElement;

export interface CloseGuard {
  /** Has a field been changed since it was touched first or saved? */
  dirty(scope?: Scope): boolean;
  markSaved(scope?: Scope): void;
  /** Notes what the fields hold now; the function it gives marks that as saved. */
  checkpoint(scope?: Scope): () => void;
  /** Holds every close while a save, send or upload runs, until the function it gives is called. */
  begin(scope?: Scope): (hasFailed?: boolean) => void;
  /** Does a save, send or upload run? Pages of older releases cannot tell. */
  isBusy?(): boolean;
  /** It runs for so long that nobody knows when it ends. */
  isBusyForLong?(): boolean;
  /** Did something fail of what ran last? */
  hasFailed?(): boolean;
  /** May this be closed now? Tells the person when not. */
  allow(scope?: Scope): boolean;
  request(close: () => void, scope?: Scope): boolean;
  /** Has the ways to close a dialog ask `allow`. Pages that are built apart use it, and `checkpoint`; those of this client need neither. */
  bind(dialog: HTMLDialogElement | null, ignored?: unknown, options?: { keepOnEscape?: boolean }): void;
  /** Closes this page in the way that fits where it runs. */
  closePage(): void;
}
