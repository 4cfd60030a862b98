// An invitation rings when its link is opened: for a minute at most, and not again in the same tab once it was answered.
import { recallForTab, rememberForTab } from '#page/device/device-storage.ts';
import { call, inputs } from './call.ts';
import { stopMedia } from './devices.ts';
import { $ } from './dom.ts';
import { notice } from './notice.ts';
import { tones } from './sound.ts';

const ANSWERED_KEY = 'zunt-call-answered';
const LONGEST = 60_000;

let isRinging = false;
let stopTone: (() => void) | undefined;
let ending: ReturnType<typeof setTimeout> | undefined;

async function startIncoming(tone?: string): Promise<void> {
  stopIncoming();
  isRinging = true;
  $('#incoming').classList.add('ringing');
  ending = setTimeout(stopIncoming, LONGEST);
  const { ring } = await tones();
  if (!isRinging) return;
  stopTone?.();
  stopTone = ring(tone);
}

export function stopIncoming(): void {
  isRinging = false;
  clearTimeout(ending);
  stopTone?.();
  stopTone = undefined;
  $('#incoming').classList.remove('ringing');
}

export function answered(): void {
  stopIncoming();
  rememberForTab(ANSWERED_KEY, inputs.token);
}

function decline(): void {
  answered();
  stopMedia();
  $('#incoming').querySelector('strong')!.textContent = 'Call declined';
  notice('Call declined - this invitation still lets you join');
}

let isBound = false;

/** The choice of the sound stands in the set-up, which an accepted call never shows. */
export function bindSoundChoice(): void {
  if (isBound) return;
  isBound = true;
  void tones()
    .then(({ bindCallToneSelect, previewCallTone }) =>
      bindCallToneSelect($('#callTone'), $('#tonePreview'), (id, owner) => (isRinging ? startIncoming(id) : previewCallTone(id, owner))),
    )
    .catch(() => {});
}

export function installRinging(): void {
  $('#decline').addEventListener('click', decline);
  if (inputs.isAnswered) return;
  bindSoundChoice();
  const rings = !inputs.isPrivateChat && !inputs.isWall && !call.mesh;
  if (rings && recallForTab(ANSWERED_KEY) !== inputs.token) void startIncoming().catch(() => {});
}
