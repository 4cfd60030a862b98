// A phone opens this page from the code on a bank workstation; the workstation itself shows the code with it.
import { changePassword } from '#identity/forced-password.ts';
import { installSignIn } from '#identity/install-sign-in.ts';
import { secondStep } from '#identity/second-step.ts';
import { openStaffScan } from '#identity-check/staff-scan.ts';
import { pageFinder } from '#page/find.ts';
import type { PageIds } from '#page/page-ids.ts';
import { guardPresses } from '#windows/keyboard/press-guard.ts';

guardPresses();

const $ = pageFinder<PageIds['staff-scan']>();

if (document.querySelector('[data-view="phone"]')) {
  installSignIn({ secondStep, changePassword });
  void openStaffScan({ scan: $('#scan'), message: $('#message'), frame: $('#frame'), video: $('#video'), cue: $('#cue') });
}
