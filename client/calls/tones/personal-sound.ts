// The sound files that people chose for their calls. They stay on the device.
import { deviceFiles } from '#page/device/device-files.ts';
import { toneKey } from './choice.ts';

const sounds = deviceFiles<Blob>('chatixo-personal-tone', 'sounds');

export const readPersonalSound = (owner: string): Promise<Blob | undefined> => sounds.read(toneKey(owner));

export const keepPersonalSound = (owner: string, sound: Blob): Promise<unknown> => sounds.keep(toneKey(owner), sound);
