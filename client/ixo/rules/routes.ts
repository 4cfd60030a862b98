// Every place that he can open. People, the server and its answers name a place by its id; an address that somebody wrote is never opened.

interface IxoRoute {
  /** On this site. */
  path: string;
  title: string;
}

const CHILDREN = '/marketplace/hall/the-future-of-learning-with-robotics/children';

const ROUTES = new Map<string, readonly [path: string, title: string]>([
  ['bank-account', ['/register/dezezir?preview=1', 'DEZEZir registration']],
  ['register', ['/register#register', 'Register']],
  ['login', ['/register#login', 'Login']],
  ['membership', ['/register#membership', 'Professional membership']],
  ['bank', ['/app/bank', 'DEZEZir']],
  ['marketplace', ['/marketplace', 'ZUNT LAND']],
  ['exchange', ['/exchange', 'ZUNT Exchange']],
  ['converter', ['/exchange/converter', 'ZUNT Exchange · Converter']],
  ['press', ['/press', 'ZUNT Press']],
  ['chat', ['/app/chat', 'Chat IXO']],
  ['company', ['/exchange/register?tab=plc', 'Form a PLC']],
  ['company-reform', ['/exchange/register?tab=reform', 'Reform into a PLC']],
  ['green-certificate', ['/exchange/register?tab=green', 'Green certificate']],
  ['tokenisation', ['/exchange/register?tab=asset', 'Tokenise an asset']],
  ['bond-register', ['/exchange/register?tab=bond', 'Register a bond']],
  ['commodity-register', ['/exchange/register?tab=commodity', 'Register a commodity']],
  ['future-register', ['/exchange/register?tab=future', 'Register a future']],
  ['cd-register', ['/exchange/register?tab=cd', 'Register a CD']],
  ['crypto-register', ['/exchange/register?tab=crypto', 'Register a crypto asset']],
  ['quorlen-bond', ['/exchange', 'QUORLEN Green Bond']],
  ['trading', ['/exchange/trading', 'Trading workspace']],
  ['algorithmic-trading', ['/exchange/robot', 'Multi Assets Algorithmic Trading Robot']],
  ['children', [CHILDREN, "Children's learning universes"]],
  ['children-garden', [`${CHILDREN}?universe=garden`, 'IXO Lumi - Wonder Garden']],
  ['children-maker', [`${CHILDREN}?universe=maker`, 'IXO Terra - Maker Universe']],
  ['children-robotics', [`${CHILDREN}?universe=robotics`, 'IXO Nova - IXO Robotics']],
  ['apps', ['/app', 'APPs']],
  ['helper', ['/ixo/helper', 'IXO']],
  // The presentations of the maker's own projects.
  ['project-printer', ['/marketplace/hall/printer-tower', 'Tower 03 - Printer Tower']],
  ['project-timber', ['/marketplace/hall/timber-works', 'Tower 05 - Timber Works']],
  ['project-solar', ['/marketplace/hall/solar-foundry', 'Tower 08 - Solar Foundry']],
  ['project-canal', ['/marketplace/hall/canal-quarter', 'Tower 11 - Canal Quarter']],
]);

const isSlug = (text: string): boolean => /^[a-z0-9][a-z0-9-]{0,119}$/.test(text);
const isShop = (slug: string): boolean => !['cart', 'checkout', 'asset', 'admin', 'api'].includes(slug);

/** The place with this id, or nothing. `tower:north-hall` and its like name a record of the public directory. */
export function ixoPreviewDestination(id: unknown): IxoRoute | undefined {
  if (typeof id !== 'string') return;
  const fixed = ROUTES.get(id);
  if (fixed) return { path: fixed[0], title: fixed[1] };
  const [kind, first, second, ...more] = id.split(':');
  if (first === undefined || !isSlug(first) || more.length > 0) return;
  if (kind === 'shop-page')
    return second !== undefined && isSlug(second) && isShop(first)
      ? { path: `/marketplace/shop/${first}/page/${second}`, title: 'ZUNT Shop' }
      : undefined;
  if (second !== undefined) return;
  if (kind === 'authorised') return { path: `/ixo/open/${first}`, title: 'ZUNT workspace' };
  if (kind === 'tower') return { path: `/marketplace/hall/${first}`, title: 'ZUNT Tower' };
  if (kind === 'article') return { path: `/press/article/${first}`, title: 'ZUNT Press article' };
  if (kind === 'shop' && isShop(first)) return { path: `/marketplace/shop/${first}`, title: 'ZUNT Shop' };
}
