// How a subsystem brings itself to the main page: its `install.ts` says here what it adds, and the page asks all of them in the
// order in which its script names the rooms. Nothing here is needed; a module that is loaded later may add something of its own.
import type { Mailbox } from '#mail/rules/records.ts';
import type { IconName } from '#ui/icon-names.ts';
import { reportStartFailure } from './asking/client-errors.ts';
import { addContactPanels, type ContactPanel, panelButton } from './contact-panels.ts';
import type { PageFlags } from './page-flags.ts';
import type { SessionIdentity } from './people/person.ts';
import './room-states.ts';
import { type WiringRow, wire } from './wiring.ts';

interface Addition extends Partial<Moments> {
  /** Its views, by the name that their markup has in `data-panel` and the controls that lead there in `data-view`. */
  views?: Readonly<Record<string, View>>;
  /** What it shows when the page is opened with a certain address. */
  launch?: readonly LaunchLink[];
  /** Takes one step back inside this window; false when there was none to take. */
  stepBack?(): boolean;
  /** How it ends a window of its own that the desk wants to close, by the window's key. Without it the window just closes. */
  endWindow?: Readonly<Record<string, () => unknown>>;
  /** Where a window on the desk can lead this page: `zuntWindowGoto(place, asking)`. */
  places?: Readonly<Record<string, (asking: { remove(): void }) => unknown>>;
  /** What the page's search finds of it. */
  search?: SearchSource;
  /** Loads its part of the settings, each time they are shown. */
  settings?(): unknown;
  /** Its panels in the address book, which take the place of a contact's card. */
  contactPanels?: readonly ContactPanel[];
  /** What its controls do. */
  controls?: readonly WiringRow[];
  /** Its dialogs that take what is typed into the assistant while they are in front, by their id; false when one cannot. */
  assistants?: Readonly<Record<string, (text: string) => Promise<boolean>>>;
}

/** What happens to the page as a whole, in this order. */
interface Moments {
  /** Who is signed in is known, and the mailbox that the page works as; a person without any has none yet. */
  personKnown(identity: SessionIdentity | undefined, mailbox?: Mailbox): unknown;
  /** The person works as another mailbox from now on, the first one of the page included: whatever belonged to the last one goes. */
  mailboxChanged(mailbox: Mailbox): unknown;
  /** Loads what must be there before anything that the address asks for. When it fails, the page has not started. */
  beforeLaunch(): Promise<unknown>;
  /** The page has started. */
  started(): unknown;
  /** The page could not start, or lost its sign-in. */
  notStarted(why: NotStarted): unknown;
  /** A page that had started knows its person again. */
  signedInAgain(): unknown;
}

interface NotStarted {
  title: string;
  text: string;
  /** In one or two words. */
  short: string;
  /** There is a person, who has no mailbox yet. */
  withoutMailbox: boolean;
  /** Nobody knows whether there is one: the server did not answer. */
  isOffline?: boolean;
  /** They had one, and have left the house. */
  wasClosed?: boolean;
}

interface View {
  /** Loads what the view shows, each time it is shown; it tells its own failure. */
  load?(): unknown;
  /** A control that leads here was pressed, perhaps on the rail. True when it opened elsewhere and the page stays as it is. */
  pressed?(onRail: boolean): boolean;
  /** Shows something in its place. True when there is nothing more to do. */
  instead?(): boolean;
}

export interface LaunchLink {
  /** In a few words, for those who read reports. */
  to: string;
  /** When it is served. Most belong to a window of their own, which the default is for. */
  when?: (typeof LAUNCH_ORDER)[number];
  asked(query: URLSearchParams, flags: PageFlags): boolean;
  /** What it gives back is waited for. */
  open(query: URLSearchParams, flags: PageFlags): unknown;
}

/**
 * `mailbox`: as soon as the person's mailbox is known; `first`: before the list, which takes its time; `list`: the mail list;
 * `any page`: what the full page can be asked for too; `window`: what a window of its own shows; `afterwards`: once the page counts
 * as started.
 */
export const LAUNCH_ORDER = ['mailbox', 'first', 'list', 'any page', 'window', 'afterwards'] as const;

export interface SearchSource {
  /** What its rows are called. */
  type: string;
  symbol: IconName;
  /** Follows the words as they are typed; without any the search has ended. */
  typed?(words: string): unknown;
  /** What holds these words in the mailbox `profile`. It may load first; when it fails there are no rows. */
  find(words: string, profile: string, signal: AbortSignal): SearchRow[] | Promise<SearchRow[]>;
}

export interface SearchRow {
  title: string;
  detail?: string;
  open(): unknown;
  /** It stands below the rows of all sources that have no such mark. */
  further?: boolean;
}

const added: Addition[] = [];
let wired: ((failure: unknown) => void) | undefined;

export function addToPage(addition: Addition): void {
  added.push(addition);
  addContactPanels(addition.contactPanels ?? []);
  if (wired) wireControls(addition, wired);
}

export const additions = (): readonly Addition[] => added;

/** The first entry of this name that a room brought, such as one of its views. */
export function broughtAs<Kind extends 'views' | 'places' | 'endWindow' | 'assistants'>(
  kind: Kind,
  name: string,
): NonNullable<Addition[Kind]>[string] | undefined {
  for (const addition of added) {
    const entries = addition[kind] as NonNullable<Addition[Kind]> | undefined;
    if (entries && Object.hasOwn(entries, name)) return entries[name] as NonNullable<Addition[Kind]>[string];
  }
  return undefined;
}

/** Connects every control to what it does, once; later additions are wired as they come. What fails is told, and the rest goes on. */
export function wireAll(failed: (failure: unknown) => void): void {
  wired = failed;
  for (const addition of added) wireControls(addition, failed);
}

function wireControls({ controls = [], contactPanels = [] }: Addition, failed: (failure: unknown) => void): void {
  for (const row of [...contactPanels.map(panelButton), ...controls]) {
    try {
      wire(row);
    } catch (failure) {
      failed(failure);
    }
  }
}

/** Tells every room. One that fails is reported, and does not keep the others from hearing it. */
export function tellRooms<Moment extends keyof Moments>(moment: Moment, ...about: Parameters<Moments[Moment]>): void {
  for (const addition of added)
    void reported(moment, () => (addition[moment] as ((...about: unknown[]) => unknown) | undefined)?.(...about));
}

/** Does one room's part of something. When it fails that is reported, and the others go on. */
export async function reported(step: string, work: () => unknown): Promise<void> {
  try {
    await work();
  } catch (failure) {
    reportStartFailure(step, failure);
  }
}
