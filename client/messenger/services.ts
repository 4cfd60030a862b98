export interface DirectoryMember {
  id: string;
  name: string;
  address: string;
}

export interface MessengerServices {
  /** Loads ahead what a window of this subsystem shows first. */
  prepare?(): unknown;
  /** Loads the open conversation; shows its own failure. */
  loadTeamMessages(): Promise<void>;
  /** Loads who can be written to from the active mailbox; rejects when it cannot. */
  loadMessageDirectory(): Promise<void>;
  /** Brings the chat window to life. Called again, it does nothing. */
  startChatWindow(): Promise<void>;
  /** Rings when somebody calls. Called again, it does nothing. */
  watchIncomingCalls(): void;
  /** Forgets the open chat and shows the chat list. */
  closeChat(): void;
}

declare module '#page/state.ts' {
  interface State {
    /** The members that can be written to. */
    messageDirectory: DirectoryMember[];
    /** The chat open in the chat window. */
    chatEntry?: object;
  }
}

declare module '#page/services.ts' {
  interface Services {
    messenger: MessengerServices;
  }
}
