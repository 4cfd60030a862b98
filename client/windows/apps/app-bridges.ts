// What the platform's apps for computers and phones, and a site that a browser has installed, offer to the pages that they show.

declare global {
  interface Window {
    /** Put into each page by the desktop app. */
    zuntDesktop?: DesktopApp;
    /** Put into each page by the phone app. */
    zuntPhone?: PhoneApp;
    /** The Mac app is known by this handler alone; nothing is sent through it. */
    readonly webkit?: { readonly messageHandlers?: { readonly zuntDesk?: unknown } };
  }
  interface Navigator {
    /** Of an installed app whose page reaches up into the window's title bar. */
    readonly windowControlsOverlay?: TitleBarOverlay;
  }
}

export interface TitleBarOverlay extends EventTarget {
  readonly visible: boolean;
  getTitlebarAreaRect(): DOMRect;
}

/** The desktop app. Subsystems that ask more of it add their part by declaration merging. */
export interface DesktopApp {
  /** True in the shell for computers, which draws a toolbar into its windows. */
  desktopShell?: boolean;
  /** False when the app refuses; anything else counts as opened. */
  openWindow?(address: string, options: { name: string; title: string; width?: number; height?: number }): unknown;
  windowControl?(action: 'close'): void;
  /** The Mac's own address book; only in the Mac app. */
  syncMacContacts?(): Promise<MacContact[]>;
  cloudSync?: DesktopCloudSync;
}

/** The phone app. Subsystems that use one of its plugins add it to `PhonePlugins` by declaration merging. */
export interface PhoneApp {
  readonly platform?: 'ios' | 'android';
  /** What this release of the app offers. */
  readonly plugins?: PhonePlugins;
}
export interface PhonePlugins {}

interface Labelled {
  label: string;
  value: string;
}
interface MacContact {
  firstName: string;
  lastName: string;
  organization: string;
  jobTitle: string;
  emails: Labelled[];
  phones: Labelled[];
}

/** What a computer signs in with when it keeps a folder in step with a mailbox's files. */
export interface DesktopSyncKey {
  username: string;
  password: string;
  device: string;
  mailbox: string;
}
/** A folder of this computer that the app keeps in step. */
export interface DesktopSyncFolder {
  id: string;
  name: string;
  root: string;
  device?: string;
  mailbox?: string;
  home?: boolean;
  status?: string;
  files?: number;
  counts?: { uploaded?: number; downloaded?: number; removed?: number; kept?: number };
  running?: boolean;
  lastFinishedAt?: string;
  errors?: string[];
  /** The deletions that wait for the person's word, as a phrase. */
  held?: string;
  enabled?: boolean;
}
export interface DesktopCloudSync {
  /** Keeps a mailbox's files on the computer as its home folder; false when the app refused. */
  home?(key: DesktopSyncKey): Promise<boolean>;
  list?(): Promise<DesktopSyncFolder[]>;
  /** Lets the person choose a folder; nothing when none was chosen. */
  connect?(key: DesktopSyncKey): Promise<DesktopSyncFolder | null | undefined>;
  sync?(id: string): Promise<unknown>;
  confirm?(id: string): Promise<unknown>;
  disconnect?(id: string): Promise<unknown>;
}
