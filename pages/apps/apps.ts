// The app selector: a small window of its own, or the screen of a phone.
import { bindAccountRow } from '#identity/account-row.ts';
import { changePassword } from '#identity/forced-password.ts';
import { installSignIn } from '#identity/install-sign-in.ts';
import { secondStep } from '#identity/second-step.ts';
import { pageFinder } from '#page/find.ts';
import type { PageIds } from '#page/page-ids.ts';
import { isPlainPress } from '#ui/is-plain-press.ts';
import { showTitleBar } from '#windows/apps/title-strip.ts';
import { installWindows } from '#windows/install.ts';

const $ = pageFinder<PageIds['apps']>();
const { signOut } = installSignIn({ secondStep, changePassword });
installWindows();
showTitleBar();

bindAccountRow($('#account'), signOut);

/** In a window of its own the app chosen gets another, and this one has done its work. */
const inOwnWindow = window !== window.top || new URLSearchParams(location.search).get('own') === '1';
$('#back').hidden = inOwnWindow;
$('#apps').addEventListener('click', (press) => {
  const app = (press.target as Element).closest('a');
  if (!app || !inOwnWindow || !isPlainPress(press)) return;
  const { name, width, height } = app.dataset;
  const opened = window.zuntDesktopWindow?.(app.href, { name, title: app.textContent, width: Number(width), height: Number(height) });
  if (!opened) return;
  press.preventDefault();
  window.zuntWindowClose?.closePage();
});
