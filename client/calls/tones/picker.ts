// A select by which people choose what a call sounds like here.
import { CALL_TONES, type CallSound } from '../rules/tones.ts';
import { alertPlugin, canVibrate } from './alert.ts';
import { chooseCallTone, chosenCallTone } from './choice.ts';
import { keepPersonalSound } from './personal-sound.ts';
import { previewCallTone } from './ring.ts';
import { audioContext } from './sound.ts';

interface ToneControls {
  /** Hidden; offers "My audio file". */
  file?: HTMLInputElement;
  /** Chooses another file. */
  replace?: HTMLButtonElement;
  /** Tells why something could not be chosen. */
  status?: HTMLElement;
  owner?(): string;
}

const LARGEST_FILE = 5 * 1024 * 1024;
const LONGEST_SOUND = 30;

/** Fills the select and keeps it right. The function it gives shows the present choice again. */
export function bindCallToneSelect(
  select: HTMLSelectElement | null,
  preview?: HTMLButtonElement | null,
  play: (id: CallSound, owner: string) => unknown = previewCallTone,
  { file, replace, status, owner = () => '' }: ToneControls = {},
): (() => void) | undefined {
  if (!select) return undefined;
  const plugin = alertPlugin();
  const mayAskToNotify = 'Notification' in window && Notification.permission !== 'denied';
  const offer = (id: CallSound, label: string): void => select.add(new Option(label, id));
  select.replaceChildren();
  for (const { id, label } of CALL_TONES) offer(id, label);
  if (file || chosenCallTone(owner()) === 'personal') offer('personal', 'My audio file');
  if (plugin) offer('device', 'Device ringtone');
  else if (mayAskToNotify) offer('device', 'Device notification sound');
  offer('light', 'Screen light only');
  if (plugin || canVibrate()) offer('vibrate', 'Vibration only');

  const say = (words: string): void => {
    if (status) status.textContent = words;
  };
  /** Safari opens no chooser for a choice in a list, only for the press of a button. */
  let isFileWanted = false;
  function refresh(): void {
    const choice = chosenCallTone(owner());
    select!.value = choice;
    if (select!.value !== choice) select!.value = 'light';
    if (replace) replace.hidden = choice !== 'personal' && !isFileWanted;
  }
  function save(id: string, to: string): void {
    const chosen = chooseCallTone(id, to);
    isFileWanted = false;
    refresh();
    say('');
    play(chosen, to);
  }

  /** Counts what was chosen, so that an answer to something older is dropped. */
  let changes = 0;
  async function choose(): Promise<void> {
    const id = select!.value;
    const change = ++changes;
    const to = owner();
    if (id === 'personal' && file) {
      // Chosen only once there is a file.
      isFileWanted = true;
      refresh();
      file.click();
      return;
    }
    if (id === 'device') {
      const isAllowed = await askPermission();
      if (change !== changes || to !== owner()) return;
      if (!isAllowed) {
        refresh();
        say('Enable call notifications in your device settings to use this sound.');
        return;
      }
    }
    save(id, to);
  }

  async function takeFile(): Promise<void> {
    const [chosen] = file!.files ?? [];
    file!.value = '';
    if (!chosen) return;
    const change = ++changes;
    const to = owner();
    try {
      await checkSound(chosen);
      if (change !== changes) return;
      await keepPersonalSound(to, chosen);
      if (change === changes && to === owner()) save('personal', to);
    } catch (failure) {
      if (change !== changes) return;
      refresh();
      const { message } = failure as Error;
      say(message.startsWith('Choose ') ? message : 'This audio file could not be saved or played.');
    }
  }

  select.addEventListener('focus', refresh);
  // Where arrows choose in a closed list, each would be a choice: nobody would come past their own file, whose chooser opens.
  select.addEventListener('keydown', (event) => {
    if (!/^Arrow(?:Up|Down)$/.test(event.key) || event.altKey || !select.showPicker) return;
    event.preventDefault();
    select.showPicker();
  });
  select.addEventListener('change', () => void choose());
  file?.addEventListener('change', () => void takeFile());
  replace?.addEventListener('click', () => file?.click());
  preview?.addEventListener('click', () => {
    refresh();
    play(select.value as CallSound, owner());
  });
  refresh();
  void plugin
    ?.capabilities()
    .then(({ vibration }) => {
      if (!vibration) select.querySelector('option[value="vibrate"]')?.remove();
      refresh();
    })
    .catch(() => {});
  return refresh;
}

async function askPermission(): Promise<boolean> {
  try {
    const plugin = alertPlugin();
    return plugin ? !!(await plugin.authorize()).granted : (await Notification.requestPermission()) === 'granted';
  } catch {
    return false;
  }
}

async function checkSound(file: File): Promise<void> {
  const isSound = !file.type || file.type.toLowerCase().startsWith('audio/');
  if (file.size > LARGEST_FILE || !isSound) throw new Error('Choose an audio file up to 5 MB.');
  const sound = await audioContext()?.decodeAudioData(await file.arrayBuffer());
  if (!sound || !(sound.duration > 0 && sound.duration <= LONGEST_SOUND)) throw new Error('Choose a sound up to 30 seconds long.');
}
