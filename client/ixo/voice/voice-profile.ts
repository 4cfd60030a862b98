// Which of his four voices he speaks with. The device remembers it.
import { recall, remember } from '#page/device/device-storage.ts';

const KEY = 'ixo-voice-profile';
const kept = recall(KEY) ?? '';
let profile = /^[0-3]$/.test(kept) ? Number(kept) : 0;

export const voiceProfile = (): number => profile;

export function cycleVoiceProfile(): void {
  profile = (profile + 1) % 4;
  remember(KEY, String(profile));
}
