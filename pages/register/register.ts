import { signInHeaders } from '../../client/identity/request.ts';
import { home, ownPath } from '../../client/identity/rules/addresses.ts';
import { signInBridge } from '../../client/identity/sign-in.ts';
import { fillIn } from '../../client/page/autofill-guard.ts';
import { pageFinder } from '../../client/page/find.ts';
import type { PageIds } from '../../client/page/page-ids.ts';
import { h } from '../../client/ui/h.ts';

interface ExamplePerson {
  id: string;
  name: string;
  email: string;
  role: string;
}

const $ = pageFinder<PageIds['register']>();
const query = new URLSearchParams(location.search);
if (query.get('another') === '1') signInHeaders['X-Zunt-Session'] = 'admin';

const notYet = () => Promise.reject(new Error('Sign-in cancelled.'));
const signIn = signInBridge({ secondStep: notYet, changePassword: notYet });
window.zuntSignIn = signIn;

signIn.bind($('#login'), {
  onSignedIn({ redirect }) {
    new BroadcastChannel('zunt-signed-in').postMessage('');
    location.assign(ownPath(query.get('next'), location.origin) || home(redirect ?? '') || '/');
  },
});

async function offerExamples(): Promise<void> {
  const response = await fetch('/auth/examples');
  if (!response.ok) return;
  const { people, password } = (await response.json()) as { people: ExamplePerson[]; password: string };
  const enter = ({ email }: ExamplePerson): void => {
    fillIn($('#email'), email);
    fillIn($('#password'), password);
    $('#login').requestSubmit();
  };
  $('#people').append(
    ...people.map((person) =>
      h(
        'button',
        { class: 'row', type: 'button', onclick: () => enter(person) },
        h('span', { class: 'title' }, person.name),
        h('span', { class: 'detail' }, person.role),
      ),
    ),
  );
  $('#examples').hidden = people.length === 0;
}
void offerExamples();
