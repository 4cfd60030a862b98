/** What the main page's own frame does for the subsystems on it. */
export interface ShellServices {
  /** Shows a view of the page. The bank and the settings open in windows of their own where they can. */
  showView(name: string): void;
  /** What the page's search field holds: it filters the mail list as well. */
  searchedWords(): string;
  /** Empties the search field, when the person goes on to something else. */
  endSearch(): Promise<void>;
  /** Opens a page of the exchange or a hall by the key of its window: in a window of its own, else over this page. */
  openExchangeTool(key: string): void;
  /** Opens the card suite, in which business cards are made. */
  openCardWindow(): Promise<void>;
  /** Slides the folders away that a narrow screen shows over the page. */
  closeMobileNav(): void;
  /** The person's mailboxes have been shown once in this page. */
  hasStarted(): boolean;
  /** Asks for the person's mailboxes anew, and starts the page with them if it has not started. */
  initMailboxes(): Promise<void>;
  /** Asks the person to sign in, and says what for. */
  showLogin(message: string): void;
}

declare module './state.ts' {
  interface RoomStates {
    main: {
      /** The view shown. */
      view: string;
    };
  }
}

declare module './services.ts' {
  interface Services {
    shell: ShellServices;
  }
}
