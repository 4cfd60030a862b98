import { SESSION_HEADER } from '#page/rules/session-header.ts';
import type { SignedIn, SignInBridge, SignInResult } from './bridges.ts';
import { keepEverywhere } from './keep-everywhere.ts';
import { askForPasskey, hasPasskeys } from './passkey.ts';
import { post, signInHeaders } from './request.ts';
import { home } from './rules/home.ts';
import { credentialJson, passkeyOptions } from './rules/passkey-json.ts';
import { hearSignedIn, tellSignedIn, tellSignedOut } from './session-news.ts';
import { bindSignInForm } from './sign-in-form.ts';

/** The bridge through which a page signs a member in. The two windows come from the page, which may load them on first use. */
export function signInBridge(windows: Pick<SignInBridge, 'secondStep' | 'changePassword'>): SignInBridge {
  const isForAdministration = (): boolean => SESSION_HEADER in signInHeaders;
  /** Leads through the steps that the server still asks for. `over` ends the question for the second one. */
  const finish = async (first: SignInResult, over?: AbortSignal): Promise<SignedIn> => {
    let last = first;
    if (first.secondStep) {
      const asked = new AbortController();
      const { signal } = asked;
      const question = new AbortController();
      let isElsewhere = false;
      over?.addEventListener('abort', () => question.abort(), { signal });
      const goOnToo = (): void => {
        isElsewhere = true;
        question.abort();
      };
      hearSignedIn(isForAdministration(), goOnToo, { signal });
      try {
        last = await windows.secondStep(first.secondStep, { until: question.signal, byItself: !!over });
      } catch (failure) {
        if (!isElsewhere) throw failure;
        // The browser has a session by now.
        return finish(await bridge.recognisedDevice());
      } finally {
        asked.abort();
      }
    }
    if (last.changePassword) last = await windows.changePassword(last.changePassword);
    tellSignedIn(isForAdministration(), last.person);
    return { name: first.name ?? '', ...last };
  };
  /** Looks whom the device knows, until somebody begins to sign in by hand: that can be another person. */
  let looking = new AbortController();
  const bridge: SignInBridge = {
    ...windows,
    home,
    signIn(email, password) {
      looking.abort();
      return post('/auth/sign-in', { email, password });
    },
    forgot: (email) => post('/auth/password/forgot', { email }),
    // A lost answer must not cost somebody on a known device their password.
    recognisedDevice() {
      looking = new AbortController();
      return post('/auth/recognised', {}, looking.signal);
    },
    async recognised() {
      const first = await bridge.recognisedDevice();
      return finish(first, looking.signal);
    },
    async signOut() {
      // While the server still knows whose it is.
      await keepEverywhere();
      const answer = await post<Record<string, unknown>>('/auth/sign-out', {});
      tellSignedOut(isForAdministration());
      return answer;
    },
    bind(root, { onSignedIn } = {}) {
      root.addEventListener('beforeinput', () => looking.abort());
      return bindSignInForm(root, {
        signIn: async (email, password) => finish(await bridge.signIn(email, password)),
        forgot: bridge.forgot,
        signedIn: onSignedIn ?? (({ redirect }) => location.assign(home(redirect ?? '') || '/')),
      });
    },
    webauthn: {
      options: (json) => passkeyOptions(json) as unknown as ReturnType<SignInBridge['webauthn']['options']>,
      json: credentialJson,
      available: hasPasskeys,
      confirm: (options) => askForPasskey(options),
    },
  };
  return bridge;
}
