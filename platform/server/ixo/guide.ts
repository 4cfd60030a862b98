// Help with the platform, by plain rules: what a language model would answer, in the shape of its answers.
import { placeNamedIn } from '#ixo/rules/localized-command.ts';
import { spokenLanguage } from '#ixo/rules/message-language.ts';
import { ixoNavigationText } from '#ixo/rules/quick-navigation.ts';
import type { IxoAttachment, IxoCommandReply, IxoFeedbackDraft, IxoTurn } from '#ixo/rules/records.ts';
import { ixoLocalizedReply, ixoUnsafeNavigation } from '#ixo/rules/replies.ts';

/** What people ask about, where it is, and what is said of it. The first that fits counts. */
const PLACES: readonly [asked: RegExp, preview: string, reply: string][] = [
  [/\bidentity|\bkyc\b|\bverif/, 'authorised:identity', 'You complete your identity verification in the Vadozud Evereravo.'],
  [
    /\bmy (?:\w+ )?(?:accounts?|bank|wallet)\b|\bbalance\b/,
    'authorised:bank-access',
    'After signing in, choose your account or the banking service you need.',
  ],
  [
    /\b(?:write|compose|send)(?<!\bdid [^?]*) (?!me\b|us\b)(?:\p{L}+ )?(?:an? )?(?:new )?(?:e-?)?mail\b|\bnew e-?mail\b/u,
    'authorised:compose',
    'Write a new e-mail and review it before you send it.',
  ],
  [
    /\b(?:add|invite) (?:(?:an?|another|my|our) )?(?:new )?(?:colleague|employee)s?(?= with\b|\W*$)/,
    'authorised:contacts',
    'An administrator adds them in the Vadozud Evereravo, as a new contact with a company mailbox, and sends the invitation.',
  ],
  [/\b(?:e-?)?mails?\b|\binbox\b|\bmailbox/, 'authorised:mail', 'Choose the mailbox to read messages or to write a new e-mail.'],
  [/\bcontacts?\b|\baddress book\b/, 'authorised:contacts', 'Search and manage your contacts in the Vadozud Evereravo.'],
  [/\bletters?\b/, 'authorised:letters', 'In the Letter Creator, prepare a letter, choose the recipient and review it before sending.'],
  [
    /\bzuntcloud\b|\bdorovarez\b|\bdocuments?\b|\bfiles?\b/,
    'authorised:cloud',
    'Open the documents and folders available to you in DOROVarez.',
  ],
  [
    /\bshop (?:builder|editor)\b|\b(?:build|design|edit) .*\bshop\b|\brorazaderod\b/,
    'authorised:shop-builder',
    'Design your shop with RoraZaderod and manage its pages, pictures and products.',
  ],
  [
    /\bbookkeeping\b|\bbooks\b/,
    'authorised:bookkeeping',
    'In Books within Vuvevozu Vizozar, choose the company and review its orders and entries.',
  ],
  [/\bmy shop\b/, 'authorised:shop', 'Manage the shop tied to your company, within your rights.'],
  [/\bmy office\b/, 'authorised:office', 'Open the office tied to your account.'],
  [/\bsettings\b/, 'authorised:settings', 'Manage the settings of your account.'],
  [/\bregist.*\bbonds?\b/, 'bond-register', 'Enter the proposed bond details in the Bond tab.'],
  [/\bregist.*\bcommodit/, 'commodity-register', 'Enter the commodity and delivery-contract information.'],
  [/\bregist.*\bfutures?\b/, 'future-register', 'Enter the proposed future and delivery-contract information.'],
  [/\bregist.*\b(?:cds?|certificates? of deposit)\b/, 'cd-register', 'Enter the certificate-of-deposit listing information.'],
  [/\bregist.*\bcrypto/, 'crypto-register', 'Enter the proposed crypto asset listing information.'],
  [/\btokeni[sz]/, 'tokenisation', 'Enter the asset and token-contract information for listing review.'],
  [/\bconvert(?:er|ing)\b/, 'converter', 'The Converter explains how eligible securities become rolling security tokens.'],
  [/\breform\b/, 'company-reform', 'Enter the existing company, its shareholders and supporting documents in Reform into a PLC.'],
  [/\bcompany\b|\bplc\b|\bincorporat/, 'company', 'Enter the proposed company, its shareholders and its capital in Form a PLC.'],
  [/\brobot\b/, 'algorithmic-trading', 'Explore RAVAV and the Multi Assets Algorithmic Trading Robot.'],
  [/\btrad(?:e|ing)\b/, 'trading', 'Select the market and the instrument. Your rights determine whether you can send orders.'],
  [/\bexchange\b|\bsecurit|\bshares?\b/, 'exchange', 'ZUNT Exchange shows the securities and markets that are available.'],
  [/\bpress\b|\barticles?\b|\bnews\b/, 'press', 'ZUNT Press holds the published articles and reports.'],
  [/\bmessages?\b|\bchat|\bcalls?\b|^(?:tell|write to) (?!me\b|us\b)/, 'chat', 'ChatIXO sends messages and makes voice and video calls.'],
  [/\bbank|\bdezezir\b|\bpay/, 'bank', 'After signing in, DEZEZir shows your accounts and the services open to you.'],
  [
    /\bregist|\bsign up\b|\bjoin\b/,
    'register',
    'Enter your email, accept the terms and confirm your email. Then choose your ZUNT address.',
  ],
  [/\bmarketplace\b|\bland\b|\bshops?\b/, 'marketplace', 'Explore the buildings, shops and companies of ZUNT LAND.'],
];

/** What members ask for in other languages, beside the places that the assistant knows there himself: the English word for it. */
const WORDS: readonly [said: RegExp, english: string][] = [
  [/(?<!\p{L})(?:briefe?n?|lettres?|letter[ae]|cartas?)(?!\p{L})|خطاب/u, 'letter'],
  [/رسائل|رسالة/, 'mail'],
  [
    /überweis|(?<!\p{L})(?:money|transfer|geld|argent|virement|soldi|bonifico|dinero|transferencia|dinheiro|transferência)(?!\p{L})|المال|تحويل/u,
    'bank',
  ],
  [/(?<!\p{L})(?:anrufen|rufe|appeler|chiamare|chiamo|llamar|llamo|ligar)(?!\p{L})|اتصل/u, 'call'],
  [/(?<!\p{L})(?:aktien?|des actions|azioni|acciones|ações)(?!\p{L})|اسهم|أسهم/u, 'shares'],
  [
    /(?<!\p{L})(?:einstellungen|paramètres|réglages|impostazioni|ajustes|configuración|definições)(?!\p{L})|الاعدادات|الإعدادات/u,
    'settings',
  ],
];

/** A member's own places, by the names that they have there. */
const TITLES: Record<string, string> = {
  'authorised:bank-access': 'DEZEZir',
  'authorised:bookkeeping': 'Books',
  'authorised:cloud': 'DOROVarez',
  'authorised:compose': 'a new email',
  'authorised:contacts': 'Vadozud Evereravo',
  'authorised:identity': 'Vadozud Evereravo',
  'authorised:letters': 'Letter Creator',
  'authorised:mail': 'Email',
  'authorised:office': 'ZUVEdizuz',
  'authorised:settings': 'Settings',
  'authorised:shop': 'your shop',
  'authorised:shop-builder': 'RoraZaderod',
};

const REFUSES = /\b(?:don't|do not|never|not|without)\b/;
const BUG = /\b(?:bug|broken|crash(?:es|ed)?|does(?:n't| not) work|error message)\b/;
const WISH = /\b(?:feedback|suggest(?:ion)?|feature request|i wish)\b/;

const ABOUT_A_MAIL =
  /\b(?:summar(?:y of|i[sz]e)|read|explain|translate) (?:me )?this (?:(?:e-?)?mail|message)\b|\bthis (?:(?:e-?)?mail|message) (?:says?|means?|is about|wants?)\b/i;

/** A page tells him what is being written, never what came in. */
export const aboutReceivedMail = (message: string): IxoCommandReply | undefined =>
  ABOUT_A_MAIL.test(message)
    ? { reply: 'I don’t see the mails that you receive. Choose “Save as PDF” in the open one and attach the file here: then I read it.' }
    : undefined;

interface Said {
  message: string;
  history?: readonly IxoTurn[];
  /** First names from the address book that would tell a language otherwise. */
  names?: readonly string[];
}
interface GuideQuestion extends Said {
  area: string;
}

/** Where the words decide nothing, the conversation goes on in its language. */
export function languageIn({ message, history = [], names = [] }: Said): string {
  const own = history.filter(({ role }) => role === 'user').map(({ content }) => content);
  const bare = (words: string): string => words.replace(/\p{L}+/gu, (word) => (names.includes(word.toLowerCase()) ? ' ' : word));
  // His page has taken the name for a word already, and hears otherwise.
  return [message, ...own.reverse()].reduce((known, words) => known || spokenLanguage(bare(words)), '') || (names.length > 0 ? 'en' : '');
}

export function guideAnswer({ area, ...said }: GuideQuestion): IxoCommandReply {
  const { message } = said;
  const language = languageIn(said);
  const answer = (id: string, english: string): IxoCommandReply => ({ reply: ixoLocalizedReply(id, english, language), language });
  const feedbackDraft = feedbackIn(message, area);
  if (feedbackDraft)
    return { reply: 'I have written this down for ZUNT support. Please check it before it goes.', language, feedbackDraft };
  const received = aboutReceivedMail(message);
  if (received) return received;
  const asked = ixoNavigationText(message);
  const tower = /^open tower (\d+)$/.exec(asked)?.[1];
  if (tower) return { ...answer('marketplace', `This is tower ${tower} of ZUNT LAND.`), preview: `tower:tower${tower.padStart(2, '0')}` };
  const named = placeNamedIn(message) ?? WORDS.find(([said]) => said.test(asked))?.[1] ?? '';
  const place = PLACES.find(([words]) => words.test(asked)) ?? PLACES.find(([words]) => words.test(named));
  if (!place || REFUSES.test(asked) || ixoUnsafeNavigation(message))
    return answer(
      'helper',
      'Ask me about a place or a service of the platform, such as “where is my mail?”, or attach a document or a picture.',
    );
  const [, preview, english] = place;
  const reply = ixoLocalizedReply(preview, english, language);
  return { reply, language, preview, previewInfo: { title: TITLES[preview], summary: reply }, previewConfirm: true };
}

/** How a document begins and how long it is. A model would say what it means. */
export function aboutFile({ name, contentType }: IxoAttachment, words = ''): string {
  const text = words.replace(/\s+/g, ' ').trim();
  if (!text)
    return `Example answer: I received the ${contentType.startsWith('image/') ? 'picture' : 'document'} “${name}”. I found no words in it.`;
  const beginning = text.length > 160 ? `${text.slice(0, 160).replace(/ \S*$/, '')} …` : text;
  return `Example answer: “${name}” has ${text.split(' ').length} words. It begins: “${beginning}”`;
}

function feedbackIn(message: string, area: string): IxoFeedbackDraft | undefined {
  const text = message.toLowerCase();
  const category = BUG.test(text) ? 'bug' : WISH.test(text) ? 'suggestion' : undefined;
  return category && { category, area, title: category === 'bug' ? 'Something does not work' : 'An idea', description: message };
}
