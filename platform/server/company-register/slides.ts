// The slides of a project that came to the exchange, drawn as pictures.
import type { LaunchSettings } from '#company-register/rules/green.ts';
import { forGuests } from '../base/people/access.ts';
import type { App } from '../base/platform.ts';
import { answerUnlessKept } from '../base/site/unchanged.ts';
import { type Face, written } from '../base/words/lettering.ts';

type Slide = [title: string, words: string, figure: string, unit: string];
const DECK: Slide[] = [
  ['Greyfold', 'Warm homes from cold rivers', '1', 'town, one network'],
  ['The problem', 'Every second home of the valley still burns oil', '11,400', 'boilers'],
  ['The idea', 'River water gives its warmth to a network under the streets', '4 °C', 'is enough'],
  ['The numbers', 'Each home saves a third of what it pays today', '34 %', 'less a year'],
  ['The way', 'A company, a green certificate, and a bond that the neighbours buy', '9', 'months to trading'],
];

const address = (place: number): string => `/exchange/register/greyfold/${place + 1}.svg`;
export const SLIDES: LaunchSettings['slides'] = DECK.map(([title, words], place) => ({
  picture: address(place),
  title: `${title}: ${words}`,
}));

const wave = (height: number, colour: string): string =>
  `<path d="M0 ${height}C320 ${height - 90} 640 ${height + 90} 960 ${height}S1600 ${height - 90} 1920 ${height}V1080H0Z" fill="${colour}"/>`;

function drawn([title, words, figure, unit]: Slide, place: number): string {
  const text = (x: number, y: number, size: number, face: Face, fill: string, content: string): string =>
    written(content, { x, y, size, face, fill, anchor: 'start' });
  return `<svg xmlns="http://www.w3.org/2000/svg" viewBox="0 0 1920 1080"><defs><linearGradient id="s" x2="0" y2="1"><stop stop-color="#e9f0ee"/><stop offset="1" stop-color="#f8f4ee"/></linearGradient></defs><rect width="1920" height="1080" fill="url(#s)"/><circle cx="1560" cy="250" r="110" fill="#f2c879"/><path d="M1050 700 1330 330 1540 620 1680 460 1920 760V1080H1050Z" fill="#b9cfca"/>${wave(820, '#7fb0ab')}${wave(900, '#3f7f7c')}${wave(980, '#1d5654')}${text(140, 250, 54, 'sans', '#1d5654', `Greyfold · ${place + 1}`)}${text(140, 390, 116, 'sans', '#17302f', title)}${text(140, 480, 46, 'label', '#33504e', words)}${text(140, 690, 150, 'sans', '#1d5654', figure)}${text(146, 752, 42, 'label', '#33504e', unit)}</svg>`;
}

export function slideRoutes(app: App): void {
  const pictures = new Map<number, string>();
  DECK.forEach((slide, place) => {
    app.get(address(place), forGuests, (asked) => {
      const picture = pictures.get(place) ?? drawn(slide, place);
      pictures.set(place, picture);
      return answerUnlessKept(asked, picture, { 'Content-Type': 'image/svg+xml', 'Cache-Control': 'public, max-age=86400' });
    });
  });
}
