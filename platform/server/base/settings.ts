import { join } from 'node:path';
import { StartRefusal } from './start-refusal.ts';

export interface Settings {
  port: number;
  httpsPort?: number;
  /** The address the server listens on: this machine alone unless a setting says otherwise. */
  host: string;
  dataFolder: string;
  /** Where the built pages lie. */
  webFolder: string;
  /** What the setting says; without it the data folder is what it was. */
  wantsExamples?: boolean;
  /** Example members, mails and products, and the means to play lost answers. Known once the data folder is open. */
  exampleData: boolean;
  /** Invented traders keep the example market moving while somebody looks at it. */
  exampleTraders: boolean;
  /** The bank trades bonds, notes, certificates of deposit, shares and funds for its customers; the exchange hands their orders over. */
  bankTrades: boolean;
  /** The script that draws the world's markets on the exchange's pages, and the origins of the frames that it opens. */
  worldMarkets: string[];
  /** Where the widgets of the markets outside come from: their script, in which {kind} stands for a widget's, the provider's site, and the origins of its frames. */
  marketWidgets: string[];
  demoPassword: string;
  /** The address of whoever is to administer a house without example data; empty where the setting is left out. */
  administrator: string;
  /** The organisations of a house without example data, as the setting names them. */
  organisations: string;
  /** The domain under which members register a mailbox of their own. */
  memberDomain: string;
  /** As the setting names it; without it a house of real members keeps the one that it had. */
  givenDomain?: string;
  /** Mail domains that stand first wherever one is chosen. */
  preferredDomains: string[];
  /** What every client says when it sends a mail. */
  mailConfirmation: string;
  /** The assistant's figure in space instead of the drawn one: the address of an approved model. */
  ixoModel: string;
  /** Servers that help two people in a call to find each other. */
  stunServers: string[];
  /** Servers that pass a call's pictures and sound on where two devices cannot reach each other. */
  turnServers: string[];
  /** What those servers and this one know, and nobody else. */
  turnSecret: string;
  /** The two keys by which browsers' push services know this system; empty for keys of its own. */
  pushPublicKey: string;
  pushPrivateKey: string;
  /** The origin of the platform's public site. Its pages may open the bank desk's terminal in the desktop app. */
  publicSite: string;
  /** The origin of the private bank desk; empty for the example desk at `bank.` before this site's own name. */
  bankDesk: string;
}

export const USUAL_DEMO_PASSWORD = 'lantern harbour 7';

/** "No" or "false" must not start an example in a house of real members. */
function yesOrNo(setting: string, value: string): boolean {
  if (value !== 'yes' && value !== 'no') throw new StartRefusal(`${setting} is yes or no, not "${value}".`);
  return value === 'yes';
}

function portIn(setting: string, value: string): number {
  const port = Number(value);
  if (!Number.isInteger(port) || port < 0 || port > 65_535) throw new StartRefusal(`${setting} is a number up to 65535, not "${value}".`);
  return port;
}

export function readSettings(environment: Record<string, string | undefined>): Settings {
  const dataFolder = environment.DATA_DIR || '.data';
  const givenDomain = environment.MEMBER_DOMAIN?.trim().toLowerCase() || undefined;
  // The house keeps it, and nobody signs in with an address that is none.
  if (givenDomain && /[\s/:@]/.test(givenDomain))
    throw new StartRefusal(`MEMBER_DOMAIN is a domain such as your.domain, not "${givenDomain}".`);
  return {
    port: portIn('PORT', environment.PORT || '8080'),
    httpsPort: environment.HTTPS_PORT ? portIn('HTTPS_PORT', environment.HTTPS_PORT) : undefined,
    host: environment.HOST || 'localhost',
    dataFolder,
    webFolder: environment.WEB_DIR || 'dist',
    wantsExamples: environment.EXAMPLE_DATA ? yesOrNo('EXAMPLE_DATA', environment.EXAMPLE_DATA) : undefined,
    exampleData: environment.EXAMPLE_DATA !== 'no',
    exampleTraders: environment.EXAMPLE_TRADERS !== 'no',
    bankTrades: environment.BANK_TRADES === 'yes',
    worldMarkets: (environment.WORLD_MARKETS || '/exchange/world-markets').split(' '),
    marketWidgets: (environment.MARKET_WIDGETS || '/exchange/market-widget').split(' '),
    demoPassword: environment.DEMO_PASSWORD || USUAL_DEMO_PASSWORD,
    administrator: (environment.ADMINISTRATOR ?? '').trim().toLowerCase(),
    organisations: environment.ORGANISATIONS || 'ZUNT',
    memberDomain: givenDomain ?? 'zuvedizuz.example',
    givenDomain,
    preferredDomains: (environment.PREFERRED_DOMAINS || 'zunt.example zuvedizuz.example').split(' '),
    mailConfirmation: environment.MAIL_CONFIRMATION || 'SEND MAIL',
    ixoModel: environment.IXO_MODEL || '',
    stunServers: (environment.STUN_SERVERS || 'stun:stun.cloudflare.com:3478 stun:stun.l.google.com:19302').split(' '),
    turnServers: (environment.TURN_SERVERS || '').split(' ').filter(Boolean),
    turnSecret: environment.TURN_SECRET || '',
    pushPublicKey: environment.PUSH_PUBLIC_KEY || '',
    pushPrivateKey: environment.PUSH_PRIVATE_KEY || '',
    publicSite: environment.PUBLIC_SITE || '',
    bankDesk: environment.BANK_DESK || '',
  };
}

export const filesFolder = (settings: Settings): string => join(settings.dataFolder, 'files');
