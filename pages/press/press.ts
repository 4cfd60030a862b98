import { headOf } from '#page/waiting/whole-answer.ts';
import '#press/bridge.ts';
import { askServer } from '#page/asking/ask-server.ts';
import { showTitleBar } from '#windows/apps/title-strip.ts';
import { ipadHome } from '#windows/back/ipad-home.ts';
import { installWindows } from '#windows/install.ts';

/** The open article stands in the address, so that it can be sent on. */
function openNamed(): void {
  const slug = decodeURIComponent(location.hash.slice(1));
  // An entry of the history without the article is what people go back to.
  keepInAddress('');
  const reader = window.PressWidget;
  if (slug && reader && !reader.open(slug)) void goToArticle(slug);
}

/** An older one stands on no front page, but on its own. A place within an article is named in the same way. */
async function goToArticle(slug: string): Promise<void> {
  const address = `/press/article/${encodeURIComponent(slug)}${location.search}`;
  const answer = await headOf(address);
  if (answer?.ok) location.replace(address);
}

const keepInAddress = (hash: string): void => history.replaceState(history.state, '', location.pathname + location.search + hash);

document.addEventListener('press-widget-open', (event) =>
  keepInAddress(`#${encodeURIComponent((event as CustomEvent<{ slug: string }>).detail.slug)}`),
);
document.addEventListener('press-widget-close', () => keepInAddress(''));
addEventListener('hashchange', openNamed);

for (const button of document.querySelectorAll<HTMLButtonElement>('[data-press-publish]'))
  button.addEventListener('click', async () => {
    const said = document.querySelector('.press-waiting > [role=status]')!;
    button.disabled = true;
    try {
      const body = JSON.stringify({ published: true });
      const headers = { 'Content-Type': 'application/json' };
      await askServer(`/admin/api/press/${encodeURIComponent(button.dataset.pressPublish!)}/publish`, { method: 'POST', headers, body });
      location.reload();
    } catch (failure) {
      said.textContent = (failure as Error).message;
      button.disabled = false;
    }
  });

installWindows();
// In a frame the page around closes this one.
document.getElementById('back')!.hidden = window !== window.top;
showTitleBar();
ipadHome();
openNamed();
