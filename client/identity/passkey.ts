import { isMacDesktopApp } from '#page/own-windows/device.ts';
import {
  credentialJson,
  type PasskeyCredential,
  type PasskeyOptionsJson,
  passkeyOptions,
  type WebAuthnCredentialJson,
} from './rules/passkey-json.ts';

/** Asks this device for a passkey. The prompt opens before anything is waited for, as some browsers want it within the tap. */
export async function askForPasskey(options: PasskeyOptionsJson, signal?: AbortSignal): Promise<WebAuthnCredentialJson> {
  const publicKey = passkeyOptions(options) as unknown as PublicKeyCredentialRequestOptions;
  return credentialJson((await navigator.credentials.get({ publicKey, signal })) as unknown as PasskeyCredential);
}

export const hasPasskeys = (): boolean => 'PublicKeyCredential' in window && !!navigator.credentials;

/** Where nobody can, a person confirms on the phone. */
export const canAskForPasskey = (): boolean => hasPasskeys() && !isMacDesktopApp();
