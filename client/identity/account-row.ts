// Who is signed in on this device, with the way out. The server draws it; here it gets its face and its work.
import { avatar } from '#page/people/avatar.ts';
import { mayLeave } from '#windows/closing/unfinished.ts';
import { holdControl } from './hold-control.ts';
import { wordsOf } from './request.ts';

export function bindAccountRow(row: HTMLElement, signOut: () => Promise<unknown>): void {
  const { name, face, address } = row.dataset;
  if (!name) return;
  row.querySelector('.avatar')!.replaceWith(avatar({ name, face, address }));
  const leave = row.querySelector('button')!;
  const message = row.querySelector('[role="status"]')!;
  // It comes with the page, which can do nothing with a press before this.
  leave.disabled = false;
  leave.addEventListener('click', async () => {
    const release = holdControl(leave);
    message.textContent = '';
    try {
      // What was begun here is kept while the server still knows whose it is.
      if (!(await mayLeave())) return release();
      await signOut();
      // Without a person the page leads to the sign-in, or is that.
      location.reload();
    } catch (failure) {
      message.textContent = wordsOf(failure);
      release();
    }
  });
}
