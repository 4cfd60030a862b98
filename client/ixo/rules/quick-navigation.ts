// "Open the bank": plain requests to open a place are answered on the device, at once, while the press still counts for a window.
import { ixoLocalizedCommand } from './localized-command.ts';
import { ixoLanguage } from './message-language.ts';
import { EXCHANGE_SITE } from './names.ts';
import type { IxoPreviewInfo } from './records.ts';
import { ixoLocalizedReply, ixoUnsafeNavigation } from './replies.ts';
import { ixoPreviewDestination } from './routes.ts';
import { normalised, withoutEndSigns } from './words.ts';

interface IxoNavigation {
  /** The id of a route. */
  preview: string;
  reply: string;
  previewInfo?: IxoPreviewInfo;
}

const EXPLANATION =
  /(?:,? and |, ?| )(?:explain(?: (?:it|this|the service|the function|the controls|its functions|its controls|how it works|how to use it))?|show me how to use it|guide me through it)$/;

/** What is asked for, without the words around it. */
export const ixoNavigationText = (message: unknown): string =>
  ixoLocalizedCommand(message)?.command ??
  withoutEndSigns(normalised(message).trim())
    .replace(/\s+/g, ' ')
    .replace(/^(?:hey )?ixo[, :]+/, '')
    .replace(/^yes,? /, '')
    .replace(/^please /, '')
    .replace(/ please$/, '')
    .replace(EXPLANATION, '')
    .trim();

const OWN_PLACE =
  /^(?:open|show(?: me)?|go to|take me to|where (?:is|are)) (?:(?:my|the) )?(?:(?:e-?)?mails?|inbox|mailbox|contacts|address book|letters|files|documents|dorovarez|zuntcloud|settings|messages|chats?|(?:bank )?accounts?|wallet|shop|shop builder|bookkeeping|books|office|identity verification)$/;

/** "Open my contacts" is said to him, whatever the page has just asked. */
export const asksForOwnPlace = (message: string): boolean => OWN_PLACE.test(ixoNavigationText(message));

const withoutHow = (text: string, another: string): string =>
  text.replace(new RegExp(`^(?:how do i|how can i|how should i|how to|i want to|i would like to|can you|could you|${another}) `), '');

const founding = (verbs: string, adjective: string): string => `(?:${verbs}) (?:(?:a|an|my|the) )?(?:${adjective} )?`;
const BUSINESS: readonly [preview: string, asked: string, reply: string][] = [
  [
    'converter',
    `/exchange/converter|(?:(?:zunt )?exchange |rolling token |securities )?converter|(?:https://)?${EXCHANGE_SITE.replaceAll('.', '\\.')}/converter`,
    'The ZUNT Exchange Converter explains the conversion of eligible securities into rolling security tokens. Open its public presentation to understand the process; actual issuance is handled by authorized bank administration.',
  ],
  [
    'company-reform',
    `${founding('reform|convert|transform', 'existing')}(?:company|business)(?: into a plc)?|reform into a plc|company reform`,
    'Use Reform into a PLC to enter your existing company, its shareholders and supporting documents for review. The register guides the corporate reform process.',
  ],
  [
    'company',
    `${founding('form|create|start|register|open|incorporate', 'new')}(?:company|plc|business)|company formation`,
    'Use Form a PLC in ZUNT Exchange. Enter the proposed company, shareholders and capital, then follow the formation and legal review steps.',
  ],
];
const DIRECT = /^(?:open|show|go to|take me to|find|form|create|start|register|incorporate|reform|convert|transform)(?= |$)/;

/** The converter, and founding or reforming a company, when that is what somebody wants to do. */
function ixoBusinessPreview(message: unknown): IxoNavigation | undefined {
  const asked = withoutHow(ixoNavigationText(message), 'where can i');
  if (!DIRECT.test(asked)) return;
  const found = BUSINESS.find(([, form]) =>
    new RegExp(`^(?:(?:open|show|show me|go to|take me to|find|explain|what is) (?:the )?)?(?:${form})$`).test(asked),
  );
  if (!found) return;
  const [preview, , reply] = found;
  return { preview, reply, previewInfo: { title: ixoPreviewDestination(preview)?.title, summary: reply } };
}

const BANK = '(?:dezezir |zunt pay |bank |banking )?';
const OWN_ACCOUNT = new RegExp(
  `^(?:open|show|show me|go to|take me to|launch|access) my ${BANK}(?:accounts?|bank|dezezir|wallet|crypto wallet)$`,
);
const NEW_ACCOUNT = new RegExp(`^(?:open|create|register|set up) (?:(?:a|an|my|the) )?(?:new )?${BANK}account(?: for me)?$`);
const SIGN_UP = /^(?:register|sign up|(?:open|create|set up) (?:(?:a|an|my) )?zunt(?:[ .]?land)? account)$/;

/** Opening an account, as people ask for it in four more languages. */
const ACCOUNTS: readonly [asked: RegExp, reply: string][] = [
  [
    /^(?:(?:wie kann ich |wie eröffne ich )?(?:ein )?(?:bank)?konto (?:eröffnen|erstellen)|ich möchte ein (?:bank)?konto eröffnen|wie eröffne ich ein (?:bank)?konto)$/,
    'Registrieren Sie sich oder melden Sie sich an. Bestätigen Sie dann Ihre Identität im Vadozud Evereravo.',
  ],
  [
    /^(?:come posso |come |vorrei |voglio )?aprire (?:un |il mio )?conto(?: bancario)?$/,
    'Registrati o accedi, poi verifica la tua identità nel Vadozud Evereravo.',
  ],
  [
    /^(?:comment |comment puis-je |je veux )?ouvrir (?:un |mon )?compte(?: bancaire)?$/,
    'Inscrivez-vous ou connectez-vous, puis vérifiez votre identité dans Vadozud Evereravo.',
  ],
  [
    /^(?:quiero |c[óo]mo (?:puedo )?)?abrir (?:una |mi )?cuenta(?: bancaria)?$/,
    'Regístrate o inicia sesión y verifica tu identidad en Vadozud Evereravo.',
  ],
];

const PLACES = new Map(
  (
    [
      ['login', 'login|log in|sign in', 'Sign in with your email and password.'],
      ['register', 'register|registration', 'Enter your email and confirm the registration email.'],
      ['membership', 'professional membership', 'Choose a building and membership plan, then complete the shop application.'],
      ['bank', 'dezezir|zunt pay|bank', 'Sign in to view your DEZEZir services.'],
      ['marketplace', 'marketplace|zunt land', 'Choose the building or shop you need.'],
      ['exchange', 'exchange|zunt exchange', 'Choose the security or market you want to view.'],
      ['press', 'press|zunt press', 'Select the article you want to read.'],
      ['chat', 'chat ixo|chatixo', 'Use ChatIXO for messages, voice calls and video meetings.'],
      ['apps', 'apps', 'Choose ZUNT Land, DEZEZir or Chat IXO.'],
      ['helper', 'ixo|ixo helper', 'Ask me about the platform, open a service, or upload a PDF, Word document or image for analysis.'],
      ['helper', 'platform helper', 'Ask me about the platform or upload a document or image for analysis.'],
      [
        'converter',
        'converter',
        'The public converter explains eligible securities and rolling security tokens. Actual issuance uses authorized banking controls.',
      ],
      [
        'converter',
        `exchange converter|zunt exchange converter|${EXCHANGE_SITE}/converter`,
        'The public converter explains eligible securities and rolling security tokens.',
      ],
      ['converter', 'rolling token converter|securities converter', 'Explore the securities conversion process in the public converter.'],
      ['company', 'company formation|form a plc', 'Enter the proposed company, shareholders and capital in Form a PLC.'],
      [
        'company-reform',
        'company reform|reform into a plc',
        'Enter the existing company, shareholders and supporting documents in Reform into a PLC.',
      ],
      ['green-certificate', 'green certificate', 'Complete the information for green and high-tech eligibility review.'],
      [
        'tokenisation',
        'asset tokenisation|tokenisation|tokenization',
        'Enter the asset and token-contract information for listing review.',
      ],
      ['bond-register', 'bond registration', 'Enter the proposed bond details in the Bond tab.'],
      ['commodity-register', 'commodity registration', 'Enter the commodity and delivery-contract information.'],
      ['future-register', 'future registration', 'Enter the proposed future and delivery-contract information.'],
      ['cd-register', 'cd registration', 'Enter the certificate-of-deposit listing information.'],
      ['crypto-register', 'crypto registration', 'Enter the proposed crypto asset listing information.'],
      ['quorlen-bond', 'quorlen green bond', 'Read the published bond terms, documents and investor information.'],
      ['trading', 'trading workspace|trading', 'Select the market and instrument. Your account permissions determine order access.'],
      ['algorithmic-trading', 'trading robot|algorithmic trading robot', 'Explore RAVAV and the Multi Assets Algorithmic Trading Robot.'],
      ['children', 'children', 'Choose the appropriate learning universe.'],
      ['children-garden', 'wonder garden', "Explore IXO Lumi's Wonder Garden."],
      ['children-maker', 'maker universe', "Explore IXO Terra's Maker Universe."],
      ['children-robotics', 'ixo robotics', "Explore IXO Nova's robotics activities."],
      ['project-printer', 'printer tower', 'Walk through the tower whose floors are printed on site.'],
      ['project-timber', 'timber works', 'See how the timber works turn wood into whole houses.'],
      ['project-solar', 'solar foundry', 'Read how the foundry will cast metal with the sun alone.'],
      ['project-canal', 'canal quarter', 'Visit the quarter that is planned along the old canal.'],
    ] as const
  ).flatMap(([preview, names, reply]) => names.split('|').map((name) => [name, { preview, reply }] as const)),
);

const VERB = /^(?:open|show me|show|go to|take me to|launch|access|find|where is) (?:(?:the|my) )?/;

/** The answer in English; the first rule that fits. */
function quickIxoNavigationBase(message: unknown): IxoNavigation | undefined {
  const text = ixoNavigationText(message);
  const command = withoutHow(text, 'show me how to');
  // What somebody has already is shown by the server, which knows who asks.
  if (OWN_ACCOUNT.test(command)) return;
  if (NEW_ACCOUNT.test(command))
    return { preview: 'bank-account', reply: 'Register or sign in, then complete identity verification in your Vadozud Evereravo.' };
  if (SIGN_UP.test(command))
    return {
      preview: 'register',
      reply: 'Enter your email, accept the terms and confirm your email. Then choose your ZUNT address.',
    };
  const account = ACCOUNTS.find(([asked]) => asked.test(text));
  if (account) return { preview: 'bank-account', reply: account[1] };
  const business = ixoBusinessPreview(message);
  if (business) return business;
  const subject = command.replace(VERB, '');
  return subject !== command || ['login', 'log in', 'sign in'].includes(subject) ? PLACES.get(subject) : undefined;
}

/** Somebody who is signed in has a bank, and opens a further account there. */
const ANOTHER_ACCOUNT: IxoNavigation = {
  preview: 'authorised:new-account',
  reply: 'Choose the type and the currency of your new account.',
  previewInfo: { title: 'DEZEZir' },
};

/** The answer in the language of the message, or nothing: then the server answers. */
export function quickIxoNavigation(message: unknown, isMember = false): IxoNavigation | undefined {
  const found = ixoUnsafeNavigation(message) ? undefined : quickIxoNavigationBase(message);
  const answer = isMember && found?.preview === 'bank-account' ? ANOTHER_ACCOUNT : found;
  if (!answer) return;
  const language = ixoLocalizedCommand(message)?.language ?? ixoLanguage(message);
  return { ...answer, reply: ixoLocalizedReply(answer.preview, answer.reply, language) };
}
