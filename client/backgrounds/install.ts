import { onFirstUse } from '#page/on-first-use.ts';
import { services } from '#page/services.ts';

const member = onFirstUse(() => import('./member.ts'));
services.backgrounds = { bindMemberAppearance: async (given) => (await member()).bindMemberAppearance(given) };
