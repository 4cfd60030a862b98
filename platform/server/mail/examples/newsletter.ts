// A shop's newsletter as such shops write them: a whole document with a head, tables and pictures of its own.
import type { NewAttachment } from '../store.ts';
import { inText } from './files.ts';

const GOODS = [
  ['watch', 'Montre Céleste', '€ 240'],
  ['chair', 'Chaise Verte', '€ 185'],
  ['scarf', 'Écharpe Rubis', '€ 69'],
] as const;

export const newsletter: { subject: string; html: string; attachments(): NewAttachment[] } = {
  subject: 'Les petits cadeaux: our winter table',
  html: `<!doctype html>
<html><head><title>Maison Céleste</title><style>
body { margin: 0; background: #f1ebe6; font-family: Georgia, serif; color: #2b2226; }
.sheet { width: 600px; margin: 0 auto; background: #ffffff; }
h1 { margin: 0; padding: 28px 24px 6px; font-size: 30px; font-weight: normal; text-align: center; }
p { padding: 0 40px 18px; line-height: 1.6; text-align: center; }
.goods td { width: 33%; padding: 8px; text-align: center; font-size: 14px; }
.order { display: inline-block; padding: 12px 26px; background: #7f172a; color: #ffffff; text-decoration: none; }
.foot { padding: 18px; background: #2b2226; color: #cbbfc0; font-size: 12px; }
@media (max-width: 620px) { .sheet { width: 100%; } }
</style></head>
<body><table class="sheet" cellpadding="0" cellspacing="0"><tr><td>
<img src="cid:reading-room@zunt.example" alt="A reading room in the morning" width="600" style="display:block;width:100%;height:auto">
<h1>Les petits cadeaux</h1>
<p>Three things that arrive before the holidays, wrapped by hand in our house in Lyon.</p>
<table class="goods" width="100%"><tr>${GOODS.map(
    ([file, name, price]) =>
      `<td><a href="https://maison-celeste.example/${file}"><img src="cid:${file}@zunt.example" alt="${name}" width="170"></a><br>${name}<br><strong>${price}</strong></td>`,
  ).join('')}</tr></table>
<p><a class="order" href="https://maison-celeste.example/winter">See the whole table</a></p>
<p class="foot">You get this letter because you once bought a lamp from us. <a href="https://maison-celeste.example/leave" style="color:#fff">Leave the list</a></p>
</td></tr></table></body></html>`,
  attachments: () => ['reading-room', ...GOODS.map(([file]) => file)].map(inText),
};
