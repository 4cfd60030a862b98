// The one form in which passkey options and credentials travel as JSON: every member that holds bytes is base64url text.

interface ListedPasskeyJson {
  id: string;
  [member: string]: unknown;
}

/** Options to confirm with a passkey, or to make one, as the Web Authentication standard defines them. */
export interface PasskeyOptionsJson {
  challenge: string;
  user?: ListedPasskeyJson;
  allowCredentials?: ListedPasskeyJson[];
  excludeCredentials?: ListedPasskeyJson[];
  [member: string]: unknown;
}

/** What the server wants confirmed; the token goes back with the credential. */
export interface PasskeyChallenge {
  token: string;
  options: PasskeyOptionsJson;
}

export interface WebAuthnCredentialJson {
  id: string;
  rawId: string;
  type: string;
  response:
    | { clientDataJSON: string; attestationObject: string; transports: string[] }
    | { clientDataJSON: string; authenticatorData: string; signature: string };
}

/** A credential as the browser hands it out, new or confirming. */
export interface PasskeyCredential {
  id: string;
  rawId: ArrayBuffer;
  type: string;
  response: {
    clientDataJSON: ArrayBuffer;
    attestationObject?: ArrayBuffer;
    getTransports?(): string[];
    authenticatorData?: ArrayBuffer;
    signature?: ArrayBuffer;
  };
}

export function base64urlOf(bytes: ArrayBuffer | Uint8Array | undefined): string {
  let text = '';
  for (const byte of new Uint8Array(bytes ?? [])) text += String.fromCharCode(byte);
  return btoa(text).replaceAll('+', '-').replaceAll('/', '_').replaceAll('=', '');
}

export function bytesOf(base64url: string | undefined): Uint8Array<ArrayBuffer> {
  const text = atob((base64url ?? '').replaceAll('-', '+').replaceAll('_', '/').replaceAll('=', ''));
  return Uint8Array.from(text, (character) => character.charCodeAt(0));
}

/** A fresh copy of the options with its bytes decoded, as the browser wants to be asked. */
export function passkeyOptions(json: PasskeyOptionsJson): Record<string, unknown> {
  const copy = structuredClone(json);
  const listed = (passkey: ListedPasskeyJson) => ({ ...passkey, id: bytesOf(passkey.id) });
  return {
    ...copy,
    challenge: bytesOf(copy.challenge),
    ...(copy.user && { user: listed(copy.user) }),
    ...(copy.allowCredentials && { allowCredentials: copy.allowCredentials.map(listed) }),
    ...(copy.excludeCredentials && { excludeCredentials: copy.excludeCredentials.map(listed) }),
  };
}

export function credentialJson({ id, rawId, type, response }: PasskeyCredential): WebAuthnCredentialJson {
  const clientDataJSON = base64urlOf(response.clientDataJSON);
  return {
    id,
    rawId: base64urlOf(rawId),
    type,
    response: response.attestationObject
      ? { clientDataJSON, attestationObject: base64urlOf(response.attestationObject), transports: response.getTransports?.() ?? [] }
      : { clientDataJSON, authenticatorData: base64urlOf(response.authenticatorData), signature: base64urlOf(response.signature) },
  };
}
