import { onFirstUse } from '#page/on-first-use.ts';
import { services } from '#page/services.ts';

// For every page that rings, also one without the conference.
const tones = onFirstUse(() => import('./tones/tones.ts'));
services.loadCallTones = async () => (await tones()).callTones;
