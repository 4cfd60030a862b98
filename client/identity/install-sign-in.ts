import type { SignInBridge } from './bridges.ts';
import { installPasswordEye } from './password-eye.ts';
import { followSignOut } from './session-news.ts';
import { signInBridge } from './sign-in.ts';

/** What every page has that signs in, or confirms a step with a passkey. */
export function installSignIn(windows: Pick<SignInBridge, 'secondStep' | 'changePassword'>): SignInBridge {
  const bridge = signInBridge(windows);
  window.zuntSignIn = bridge;
  installPasswordEye();
  followSignOut();
  return bridge;
}
