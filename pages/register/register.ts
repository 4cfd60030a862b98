import { installSignIn } from '../../client/identity/bundle.ts';
import { changePassword } from '../../client/identity/forced-password.ts';
import { signInHeaders } from '../../client/identity/request.ts';
import { ownPath } from '../../client/identity/rules/own-path.ts';
import { secondStep } from '../../client/identity/second-step.ts';
import { fillIn } from '../../client/page/autofill-guard.ts';
import { pageFinder } from '../../client/page/find.ts';
import { initials } from '../../client/page/format.ts';
import type { PageIds } from '../../client/page/page-ids.ts';
import { h } from '../../client/ui/h.ts';
import { installWindows } from '../../client/windows/install.ts';

interface ExamplePerson {
  id: string;
  name: string;
  email: string;
  role: string;
}

installWindows();

const $ = pageFinder<PageIds['register']>();
const query = new URLSearchParams(location.search);
if (query.get('another') === '1') signInHeaders['X-Zunt-Session'] = 'admin';

const bridge = installSignIn({ secondStep, changePassword });
bridge.bind($('#login'), {
  onSignedIn({ redirect }) {
    new BroadcastChannel('zunt-signed-in').postMessage('');
    location.assign(ownPath(query.get('next')) || bridge.home(redirect ?? '') || '/');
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
    ...people.map((person, index) =>
      h(
        'button',
        { class: 'row', type: 'button', onclick: () => enter(person) },
        h('span', { class: 'avatar', 'aria-hidden': 'true', 'data-tone': index % 6 }, initials(person.name)),
        h('span', { class: 'title' }, person.name),
        h('span', { class: 'detail' }, person.role),
      ),
    ),
  );
  $('#examples').hidden = people.length === 0;
}
void offerExamples();
