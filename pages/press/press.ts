import '#press/bridge.ts';
import { showTitleBar } from '#page/title-strip.ts';
import { installWindows } from '#windows/install.ts';

/** The open article stands in the address, so that it can be sent on. */
function openNamed(): void {
  const slug = decodeURIComponent(location.hash.slice(1));
  // An entry of the history without the article is what people go back to.
  keepInAddress('');
  if (slug) window.PressWidget?.open(slug);
}

const keepInAddress = (hash: string): void => history.replaceState(history.state, '', location.pathname + location.search + hash);

document.addEventListener('press-widget-open', (event) =>
  keepInAddress(`#${encodeURIComponent((event as CustomEvent<{ slug: string }>).detail.slug)}`),
);
document.addEventListener('press-widget-close', () => keepInAddress(''));
addEventListener('hashchange', openNamed);

installWindows();
// In a frame the page around closes this one.
document.getElementById('back')!.hidden = window !== window.top;
showTitleBar();
openNamed();
