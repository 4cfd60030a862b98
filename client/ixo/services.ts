// The assistant stands on pages with and without the main client, so the two meet on the window.

declare global {
  interface Window {
    /** The dialog in front takes a turn typed into the assistant; false when none does. */
    __ixoTakeOverMessage?(text: string): Promise<boolean>;
  }
  interface WindowEventMap {
    /** Somebody has signed in on this page. */
    'ixo:signed-in': Event;
    /** The body's `data-ixo-profile` names another mailbox. */
    'ixo:profile-changed': Event;
  }
}

export {};
