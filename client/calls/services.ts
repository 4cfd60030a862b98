export interface CallServices {
  /** Leaves the conference and ends camera and microphone; while the page closes, the server is still told. */
  leaveConference(): unknown;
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
