import type { MailSummary } from '#mail/rules/records.ts';

export type ComposeMode = 'new' | 'reply' | 'replyAll' | 'forward';

export interface ComposerServices {
  /** Loads ahead what a window of this subsystem shows first. */
  prepare?(): unknown;
  /** Opens the composer in the page. */
  openCompose(mode: ComposeMode): Promise<void>;
  /** Opens a draft that the server keeps; shows its own failure. */
  openServerDraft(id: string): Promise<void>;
  openSignatureComposer(): unknown;
  /** Asks the assistant for a text; rejects with the server's refusal. */
  requestZuntDraft?(action: string, prompt: string, context?: string): Promise<{ text?: string }>;
  /** One step back: keeps the draft, then closes the composer or its window. */
  backFromCompose(): Promise<void>;
  /** Remembers whom listed messages are from and to, to suggest them later. */
  rememberMessageRecipients?(messages: readonly MailSummary[]): void;
  /** Shows the active mailbox's signature in the composer. */
  renderComposeSignature?(): void;
}

declare module '#page/state.ts' {
  interface State {
    /** Where the person wrote last; the assistant's changes go there. */
    ixoLastActiveSurface?: 'compose' | 'team-message';
  }
}

declare module '#page/services.ts' {
  interface Services {
    composer: ComposerServices;
  }
}
