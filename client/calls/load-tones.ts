import { services } from '#page/services.ts';
import { onFirstUse } from '#page/waiting/on-first-use.ts';

// For every page that rings, also one without the conference.
const tones = onFirstUse(() => import('./tones/tones.ts'));
services.loadCallTones = async () => (await tones()).callTones;
