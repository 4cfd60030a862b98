import { services } from '#page/services.ts';
import { onFirstUse } from '#page/waiting/on-first-use.ts';

const maker = onFirstUse(() => import('./maker.ts'));
services.cardMaker = { openCardMaker: async (given) => (await maker()).openCardMaker(given) };
