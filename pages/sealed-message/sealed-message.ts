import { followSignOut } from '#identity/session-news.ts';
import { api } from '#page/asking/api.ts';
import { formatDate } from '#page/drawing/format.ts';
import { setLoading } from '#page/drawing/set-loading.ts';
import { toast } from '#page/drawing/toast.ts';
import { pageFinder } from '#page/find.ts';
import type { PageIds } from '#page/page-ids.ts';
import { sendUntilHeard, soonHeard } from '#page/sending/request-ids.ts';
import { installWindows } from '#windows/install.ts';

installWindows();
followSignOut();
const sentAt = pageFinder<PageIds['sealed-message']>()('#sentAt');
sentAt.textContent = formatDate(sentAt.dateTime, true);

/** Somebody's card that was passed on. */
const save = document.querySelector<HTMLButtonElement>('#saveContact');
save?.addEventListener('click', async () => {
  setLoading(save, true);
  try {
    await sendUntilHeard(() =>
      api('/api/contact-forward/save', { method: 'POST', body: JSON.stringify(save.dataset), signal: soonHeard() }),
    );
    setLoading(save, false);
    save.textContent = save.textContent === 'Accept' ? 'Accepted' : 'Saved';
    save.disabled = true;
  } catch (failure) {
    setLoading(save, false);
    toast((failure as Error).message, 'error');
  }
});
