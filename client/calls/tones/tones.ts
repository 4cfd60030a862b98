// Everything that other subsystems use of the call tones, loaded as one.
import type { CallTones } from '../services.ts';
import { chooseCallTone, chosenCallTone } from './choice.ts';
import { createCallToneFooter } from './footer.ts';
import { bindCallToneSelect } from './picker.ts';
import { messageTone, previewCallTone, ring } from './ring.ts';

export const callTones: CallTones = {
  ring,
  messageTone,
  previewCallTone,
  chosenCallTone,
  chooseCallTone,
  bindCallToneSelect,
  createCallToneFooter,
};
