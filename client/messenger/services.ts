export interface MessengerServices {
  /** Loads the open conversation; shows its own failure. */
  loadTeamMessages(): Promise<void>;
  /** Forgets the open chat and shows the chat list. */
  closeChat(): void;
}

declare module '../core/state.ts' {
  interface State {
    /** The chat open in the chat window. */
    chatEntry?: object;
  }
}

declare module '../page/services.ts' {
  interface Services {
    messenger: MessengerServices;
  }
}
