// A card to look at, within another page. Whoever shows it can take its pictures along, one turn of it.
import { cardFrames } from '#bank/cards/frames.ts';
import { shownFace } from '#bank/cards/sides.ts';
import { pageFinder } from '#page/find.ts';
import type { PageIds } from '#page/page-ids.ts';
import { bringPicturesAgain } from '#windows/lost/lost-pictures.ts';

bringPicturesAgain(window);

const place = pageFinder<PageIds['bank-card']>()('#card');
const { kind = '', last4 = '', name = '', design = '' } = place.dataset;
const face = shownFace({ id: '', kind, last4, name, design });
place.append(face);

window.zuntCardFrames = ({ width }) => cardFrames(face, width);
