import { followSignOut } from '#identity/session-news.ts';
import { api } from '#page/api.ts';
import { pageFinder } from '#page/find.ts';
import { formatDate } from '#page/format.ts';
import type { PageIds } from '#page/page-ids.ts';
import { sendUntilHeard, soonHeard } from '#page/request-ids.ts';
import { setLoading } from '#page/set-loading.ts';
import { toast } from '#page/toast.ts';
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
