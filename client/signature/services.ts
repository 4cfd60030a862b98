import type { SignatureAccount, SignatureDraft } from './rules/draft.ts';

export type { SignatureDraft } from './rules/draft.ts';

/** What a signature composer is given by whoever shows it. */
export interface SignatureHost {
  /** The element that it fills; a dialog around it is its window. */
  root: HTMLElement;
  signature?: Partial<SignatureDraft>;
  account?: SignatureAccount;
  /** Gives back the record as it was stored, or nothing when that is the one sent. */
  save(draft: SignatureDraft, how: { apply: boolean }): Promise<Partial<SignatureDraft> | undefined>;
  /** Puts the saved record to use. */
  apply?(draft: SignatureDraft): unknown;
  close?(): void;
  /** Hears of every change. */
  preview?(draft: SignatureDraft): void;
  /** A picture of the file store as a data address; nothing when none was chosen. */
  pickCloudImage?(): Promise<string | null | undefined>;
}

export interface SignatureComposer {
  load(signature?: Partial<SignatureDraft>, account?: SignatureAccount): void;
  open(signature?: Partial<SignatureDraft>, account?: SignatureAccount): void;
  close(): void;
  value(): SignatureDraft;
  html(): string;
  save(andApply: boolean): Promise<SignatureDraft>;
}

interface SignatureServices {
  /** Opens the signature of a mailbox, the active one unless another is named, beside a message that is being written. */
  openSignatureComposer(profile?: string): Promise<void>;
  /** What an open composer, of this window or another, shows of a mailbox's signature. */
  liveSignature(profile: string): SignatureDraft | undefined;
  /** A composer in another window than the member's own. */
  createSignatureComposer(host: SignatureHost): Promise<SignatureComposer>;
}

declare module '#page/window-channel.ts' {
  interface WindowNews {
    /** A mailbox's signature as it is being laid out; without one, that has ended. */
    'signature-drawn': { profile: string; draft?: SignatureDraft };
  }
}

declare module '#page/services.ts' {
  interface Services {
    signature: SignatureServices;
  }
}
