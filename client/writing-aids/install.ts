import { addToPage } from '#page/add-to-page.ts';
import { onFirstUse, whileMeant } from '#page/waiting/on-first-use.ts';
import { quietLine } from '#page/waiting/quiet-line.ts';
import { click } from '#page/wiring.ts';

const aids = onFirstUse(() => import('./aids.ts'));

// Whoever writes at once has them at once; else they come when the page is there.
document.addEventListener('focusin', ({ target }) => {
  if ((target as Element).closest('#composeDialog, .letter-page, #teamMessageBody')) void aids().catch(() => {});
});
addToPage({
  started: () => void quietLine().then(aids, () => {}),
  controls: [
    click('[data-voice-target]', async (_, control) => (await whileMeant(import('./dictation.ts'))).startVoiceInstruction(control)),
    {
      control: '#zuntCommandForm',
      event: 'submit',
      async action(event, form) {
        event.preventDefault();
        await (await import('./command.ts')).onZuntCommandSubmit(form);
      },
    },
  ],
});
