import { askServer } from '#page/asking/ask-server.ts';
import { pageFinder } from '#page/find.ts';
import { fillIn } from '#page/forms/autofill-guard.ts';
import type { PageIds } from '#page/page-ids.ts';
import { avatar } from '#page/people/avatar.ts';
import { h } from '#ui/h.ts';

interface ExamplePerson {
  id: string;
  name: string;
  email: string;
  role: string;
  face: string;
}

const $ = pageFinder<PageIds['register']>();

/** While example data is in use, its people sign in with one press. */
export async function offerExamples(administratorsOnly: boolean): Promise<void> {
  const answer = await askServer<{ people: ExamplePerson[]; password: string }>('/auth/examples').catch(() => undefined);
  if (!answer) return;
  const { people, password } = answer;
  const offered = people.filter(({ id }) => !administratorsOnly || id === 'admin');
  $('#people').append(
    ...offered.map(({ name, email, role, face }) => {
      const enter = (): void => {
        if ($('#enter').disabled) return;
        fillIn($('#email'), email);
        fillIn($('#password'), password);
        $('#login').requestSubmit();
        $('#login').scrollIntoView({ block: 'nearest' });
      };
      return h(
        'button',
        { class: 'row', type: 'button', onclick: enter },
        avatar({ name, face }),
        h('span', { class: 'title' }, name),
        h('span', { class: 'detail' }, role),
      );
    }),
  );
  $('#examples').hidden = offered.length === 0;
}
