// What every page that signs in offers on its window.
import type { PasskeyCredential, PasskeyOptionsJson, WebAuthnCredentialJson } from './rules/passkey-json.ts';

/** The second step of a sign-in under way, and the means that the member has set up. */
export interface SecondStepOffer {
  token: string;
  biometric?: boolean;
  authenticator?: boolean;
}

/** The answer to a sign-in: where to go, or what is still to be done first. */
export interface SignInResult {
  redirect?: string;
  name?: string;
  /** Whoever is signed in now. */
  person?: string;
  secondStep?: SecondStepOffer;
  /** The member must choose an own password before anything else. */
  changePassword?: { token: string };
}

/** A finished sign-in. */
export interface SignedIn extends SignInResult {
  name: string;
}

/** How a refused request fails. One that got no answer has neither field. */
export interface SignInFailure extends Error {
  status?: number;
  /** The server's answer; `passwordDue` says that a known device must type the password again. */
  data?: { error?: string; passwordDue?: boolean; [field: string]: unknown };
}

export interface SignInForm {
  /** Takes the message away. */
  reset(): void;
  /** Empties both fields and takes the message away. */
  clear(): void;
}

export interface SignInBridge {
  signIn(email: string, password: string): Promise<SignInResult>;
  home(redirect: string): string;
  forgot(email: string): Promise<{ message?: string }>;
  recognisedDevice(): Promise<SignInResult>;
  /** Signs a known device in, with the steps that the server still asks for. */
  recognised(): Promise<SignedIn>;
  signOut(): Promise<Record<string, unknown>>;
  bind(root: HTMLElement, options?: { onSignedIn?(result: SignedIn): void }): SignInForm;
  /** The question closes unanswered when `until` is aborted. One that nobody asked for leaves the keyboard with whoever writes. */
  secondStep(step: SecondStepOffer, options?: { auto?: boolean; until?: AbortSignal; byItself?: boolean }): Promise<SignInResult>;
  changePassword(step: { token: string }): Promise<SignInResult>;
  webauthn: {
    options(json: PasskeyOptionsJson): PublicKeyCredentialRequestOptions & PublicKeyCredentialCreationOptions;
    json(credential: PasskeyCredential): WebAuthnCredentialJson;
    available(): boolean;
    /** Asks a signed-in member to confirm a step; a failure of the browser's prompt arrives unchanged. */
    confirm(options: PasskeyOptionsJson): Promise<WebAuthnCredentialJson>;
  };
}

interface PasswordEye {
  /** Shows a field's text, or hides it. */
  show(field: HTMLInputElement | null | undefined, on: boolean): void;
  /** Looks at every password field of the page now. */
  scan(): void;
}

declare global {
  interface Window {
    zuntSignIn?: SignInBridge;
    zuntPasswordEye?: PasswordEye;
  }
}
