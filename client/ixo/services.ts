// The assistant stands on pages with and without the main client, so the two meet on the window.
import type { PageAction, PageContext } from './rules/records.ts';

declare global {
  interface Window {
    /** Shows what another assistant said, as if he had said it. An answer to its question goes back to the page that it is `from`. */
    __ixoMirrorReply?(text: string, from?: Window): void;
    /** He goes on in the next of his voices. */
    __ixoApplyVoiceAction?(): void;
    /** Was what he is asked for taken back while he was at it? Asked right before it is done. */
    __ixoHasSecondThought?(): boolean;
    /** The dialog in front takes a turn typed into the assistant; false when none does. */
    __ixoTakeOverMessage?(text: string): Promise<boolean>;
    /** What the person is writing on this page, for a turn about it. */
    __ixoPageContext?(): PageContext | null;
    /** Puts what he proposes into the text that the person is writing; false when that is another by now. */
    __ixoHandlePageAction?(action: PageAction): Promise<boolean>;
  }
  interface WindowEventMap {
    /** He stands on the page. */
    'ixo:mounted': Event;
    /** Opens his panel. */
    'ixo:open': Event;
    /** Somebody has signed in on this page. */
    'ixo:signed-in': Event;
    /** The body's `data-ixo-profile` names another mailbox. */
    'ixo:profile-changed': Event;
  }
}
