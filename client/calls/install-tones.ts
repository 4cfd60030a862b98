import { onFirstUse } from '#page/on-first-use.ts';
import { services } from '#page/services.ts';

const load = onFirstUse(() => import('./tones/tones.ts'));
services.loadCallTones = async () => (await load()).callTones;
