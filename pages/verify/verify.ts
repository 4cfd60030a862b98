// A certified letter: whoever was asked signs it here.
import { followSignOut } from '#identity/session-news.ts';
import { askServer } from '#page/asking/ask-server.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { sendUntilHeard, soonHeard } from '#page/sending/request-ids.ts';
import { installWindows } from '#windows/install.ts';

installWindows();
followSignOut();
// The server draws the button for those who were asked.
const button = document.querySelector<HTMLButtonElement>('#countersign');
const { letter = '' } = document.querySelector<HTMLElement>('.verify')!.dataset;

button?.addEventListener('click', async () => {
  setLoading(button, true, 'Signing…');
  try {
    await sendUntilHeard(() =>
      askServer(`/api/documents/${encodeURIComponent(letter)}/countersign`, { method: 'POST', signal: soonHeard() }),
    );
    location.reload();
  } catch (failure) {
    document.querySelector('#verifyStatus')!.textContent = (failure as Error).message;
    setLoading(button, false);
  }
});
