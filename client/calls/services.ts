export interface CallServices {
  /** Leaves the conference and ends camera and microphone; while the page closes, the server is still told. */
  leaveConference(): unknown;
  /** Fills the choice of people to invite to a conference. */
  fillConferenceInvitees(): Promise<void>;
}

declare module '../core/state.ts' {
  interface State {
    /** The conference this page takes part in. */
    conference?: { participantId: string };
  }
}

declare module '../page/services.ts' {
  interface Services {
    calls: CallServices;
  }
}
