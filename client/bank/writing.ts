// One write at a time: until its answer has come nothing else can be pressed, and where it was pressed stands how it goes.
import { tellOtherWindows } from '#page/window-channel.ts';
import { working } from '#ui/fill.ts';
import { stillThere } from '#windows/keyboard/still-there.ts';
import { bank, render } from './page.ts';
import { sayBeside } from './status-line.ts';

/** The form or sheet in which something was pressed last. */
export let pressed: Element | undefined;
export function followPresses(): void {
  for (const kind of ['click', 'submit'] as const) {
    const follow = ({ target }: Event): void => {
      pressed = (target as Element).closest('.bk-form, .bk-sheet') ?? undefined;
    };
    bank.view.addEventListener(kind, follow, { capture: true });
  }
}

/** What can be pressed now, to be put to rest while something is written, and woken afterwards. */
function restButtons(): (isResting: boolean) => void {
  const buttons = [...bank.view.querySelectorAll('button')].filter((button) => !button.disabled);
  return (isResting) => {
    for (const button of buttons) {
      button.disabled = isResting;
      if (isResting) working.add(button);
      else working.delete(button);
    }
  };
}

/** Something is being sent. */
export let isWriting = false;

/** Whether whoever pressed last still looks there. */
export let isAtPress = (): boolean => false;

/**
 * Runs one write: nothing else can be pressed meanwhile, and the other windows read anew. `taken` shows the answer and says how it went;
 * `name` tells whoever has gone on to the next one which it was. Gives why it failed.
 */
export async function writing<Answer>(work: () => Promise<Answer>, taken: (answer: Answer) => string, name = ''): Promise<unknown> {
  const rest = restButtons();
  const form = pressed;
  const isThere = stillThere();
  const named = (words: string): string => (name && words ? `${name}: ${words}` : words);
  isAtPress = isThere;
  rest(true);
  isWriting = true;
  sayBeside(form, 'waits', 'Booking…');
  try {
    const answer = await work().finally(() => {
      isWriting = false;
    });
    // Before its field is emptied.
    const looks = isThere();
    rest(false);
    const words = taken(answer);
    render();
    sayBeside(form, 'done', looks ? words : named(words), looks);
    tellOtherWindows('bank-changed');
    return undefined;
  } catch (failure) {
    rest(false);
    const looks = isThere();
    const { message } = failure as Error;
    sayBeside(form, 'bad', looks ? message : named(message), looks);
    return failure;
  }
}
