// "Öffne die Bank": a request to open a place, in one of five languages, becomes the English command that the quick navigation reads.
import { type IxoNavigationCommand, ixoArabicCommand } from './arabic.ts';
import { SITE } from './names.ts';
import {
  isQuotedOrLinked,
  NUMBER,
  namesOutsideFirm,
  normalised,
  type PlaceNames,
  placeCalled,
  wholeWord,
  withoutAddress,
  withoutEndSigns,
} from './words.ts';

const NEGATIONS = wholeWord(
  'nicht|kein(?:e|en|em|er|es)?|niemand|ohne|fehler|problem|funktioniert nicht|non|nessun[oa]?|senza|errore|problema|' +
    'ne|pas|sans|erreur|problème|no|nunca|sin|error|não|sem|falha',
);

/** A request that fits gives its subject. */
const grammar = (lead: string, verb: string, please: string, to: string): RegExp =>
  new RegExp(`^(?:(?:${lead}) )?(?:${verb})${please && `(?: ${please})?`}(?: (?:${to}))? (.+)$`);

/** The first language that fits decides. */
const GRAMMARS: readonly [language: string, ...forms: RegExp[]][] = [
  [
    'de',
    grammar(
      '(?:kannst du|können sie|könntest du)(?: mir)?',
      'öffne|öffnen sie|zeige mir|zeigen sie mir|bringe? mich|führen sie mich|gehe?|wo finde ich|wie komme ich',
      'bitte',
      'zu|zum|zur|nach|auf',
    ),
    /^(?:(?:ich möchte|ich will|wie kann ich|(?:kannst du|können sie)(?: mir)?) )?(.+?) (?:bitte )?(?:öffnen|eröffnen|aufrufen|anzeigen|erstellen)$/,
  ],
  [
    'it',
    grammar(
      'puoi|potresti|vorrei|voglio|come posso',
      'apri|aprire|mostra|mostrami|mostrare|portami|vai|andare|accedi|accedere|dove trovo',
      'per favore',
      'a|al|alla|in|nel|nella',
    ),
  ],
  [
    'fr',
    grammar(
      'peux-tu|pouvez-vous|je veux|je voudrais|comment puis-je',
      'ouvre|ouvrez|ouvrir|montre-moi|montrez-moi|montrer|emmène-moi|allez|accéder|accède|où trouver|où se trouve',
      '',
      'à|au|aux|vers',
    ),
  ],
  [
    'es',
    grammar(
      'puedes|podrías|quiero|quisiera|c[óo]mo puedo',
      'abre|abrir|mu[ée]strame|mostrar|ll[ée]vame|ve|ir|accede|acceder|d[óo]nde encuentro',
      '',
      'a|al|en',
    ),
  ],
  [
    'pt',
    grammar(
      'pode|podes|poderia|quero|gostaria de|como posso',
      'abra|abre|abrir|mostre-me|mostra-me|mostre|mostra|mostrar|leve-me|leva-me|vá|ir|aceda|acesse|acessar|aceder|onde encontro',
      '',
      'a|ao|à|para|na',
    ),
  ],
];

const PLEASE = "(?:bitte|per favore|por favor|s'il vous plaît)";
const PLEASE_BEFORE = new RegExp(`^${PLEASE}\\s+`);
const PLEASE_AFTER = new RegExp(`\\s+${PLEASE}$`);
const EXPLANATION = new RegExp(
  `,?\\s+(?:${[
    'und (?:erkläre mir (?:die bedienung|wie das funktioniert)|erkläre es(?: mir)?)',
    'e spiegami (?:come funziona|come si usa)',
    "et explique-moi (?:comment ça marche|comment l'utiliser)",
    'y explícame (?:cómo funciona|cómo se usa)',
    'e explica-me (?:como funciona|como usar)',
  ].join('|')})$`,
);
/** One request, one place; and he moves no money. */
const MORE = wholeWord(
  'und|dann|sowie|et|puis|y|luego|e|poi|depois|überweisen|überweise|senden|kaufen|verkaufen|pagare|inviare|trasferire|' +
    'payer|envoyer|acheter|pagar|enviar|transferir|comprar',
);
const ARTICLE = /^(?:die|der|das|den|dem|la|le|les|l'|il|lo|i|gli|el|los|las|os|o|as|a)\s+/;
const TOWER = new RegExp(`^(?:turm|gebäude|halle|torre|edificio|edifício|tour|bâtiment|hall)\\s+${NUMBER}$`);
const PRESS_ARTICLE = /^(?:presseartikel|artikel|articolo di stampa|article de presse|artículo de prensa|artigo de imprensa)\s+/;

const PLACES: PlaceNames = [
  ['bank', 'bank|banca|banque|banco|dezezir|zunt pay'],
  [
    'an account',
    'ein konto|ein bankkonto|neues konto|ein neues konto|ein neues bankkonto|un conto|un conto bancario|un nuovo conto|un compte|un compte bancaire|un nouveau compte|una cuenta|una cuenta bancaria|una nueva cuenta|uma conta|uma conta bancária|uma nova conta',
  ],
  [
    'my bank account',
    'mein konto|mein bankkonto|meine konten|mein zuntpay konto|il mio conto|mio conto|il mio conto bancario|mon compte|mon compte bancaire|mes comptes|mi cuenta|mi cuenta bancaria|mis cuentas|a minha conta|minha conta|meu banco|a minha conta bancária|minhas contas',
  ],
  ['registration', 'registrierung|registrazione|inscription|registro|inscripción|registo|cadastro'],
  ['login', 'anmeldung|anmelden|einloggen|accesso|connessione|connexion|inicio de sesión|iniciar sesión|iniciar sessão|login'],
  ['marketplace', `marktplatz|markt|mercato|marché|mercado|marketplace|zunt land|${SITE}`],
  ['exchange', 'börse|wertpapierbörse|borsa|bourse|bolsa|zunt exchange|exchange'],
  ['converter', 'konverter|umwandler|convertitore|convertisseur|convertidor|conversor|converter'],
  ['press', 'presse|nachrichten|stampa|notizie|presse zunt|actualités|prensa|noticias|imprensa|notícias|zunt press'],
  ['chat ixo', 'chatixo|chat ixo|chat|nachrichten chat|messaggi|messages|mensajes|mensagens'],
  [
    'email',
    'email|e-mail|e-mails|emails|meine e-mails|postfach|posta|posta elettronica|la mia posta|courrier|messagerie|mes e-mails|correo|correo electrónico|mi correo|correio|correio eletrónico|meu e-mail',
  ],
  ['contacts', 'kontakte|meine kontakte|adressbuch|contatti|rubrica|contacts|mes contacts|contactos|contatos|meus contatos'],
  [
    'identity verification',
    "identitätsprüfung|identitätsverifizierung|identitätsnachweis|verifica dell'identità|verifica identità|vérification d'identité|verificación de identidad|verificação de identidade|kyc",
  ],
  ['zuntcloud', 'dorovarez|zunt cloud|cloud|dokumente|documenti|documents|documentos'],
  ['apps', 'apps|anwendungen|applicazioni|applications|aplicaciones|aplicativos'],
  [
    'company formation',
    "firmengründung|unternehmensgründung|gesellschaftsgründung|costituzione società|création d'entreprise|creación de empresa|constituição de empresa",
  ],
  ['shop builder', 'rorazaderod|shop builder|shop editor'],
  ['bookkeeping', 'buchhaltung|contabilità|comptabilité|contabilidad|contabilidade|books'],
  ['my shop', 'mein shop|mein geschäft|il mio negozio|ma boutique|mi tienda|a minha loja|minha loja'],
  ['my office', 'mein büro|il mio ufficio|mon bureau|mi oficina|o meu escritório|meu escritório'],
  [
    'professional membership',
    'professionelle mitgliedschaft|geschäftliche mitgliedschaft|adesione professionale|adhésion professionnelle|membresía profesional|adesão profissional',
  ],
];

export function ixoLocalizedCommand(message: unknown): IxoNavigationCommand | undefined {
  if (/\p{Script=Arabic}/u.test(String(message ?? ''))) return ixoArabicCommand(message);
  const text = withoutAddress(withoutEndSigns(normalised(message).trim()).replace(/\s+/g, ' '));
  if (text.length > 240 || isQuotedOrLinked(text) || namesOutsideFirm(text) || NEGATIONS.test(text)) return;
  for (const [language, ...forms] of GRAMMARS) {
    const asked = forms.map((form) => form.exec(text)?.[1]).find(Boolean);
    if (!asked) continue;
    const target = targetOf(asked);
    return target ? { language, command: `open ${target}` } : undefined;
  }
}

/** The place that a sentence speaks of, in whatever of these languages. */
export function placeNamedIn(message: unknown): string | undefined {
  const text = ` ${normalised(message).replace(/[^\p{L}\p{N}'’-]+/gu, ' ')} `;
  return PLACES.find(([, names]) => names.split('|').some((name) => text.includes(` ${name} `)))?.[0];
}

function targetOf(asked: string): string | undefined {
  const subject = asked.trim().replace(PLEASE_BEFORE, '').replace(PLEASE_AFTER, '').replace(EXPLANATION, '').trim();
  if (MORE.test(subject)) return;
  const bare = subject.replace(ARTICLE, '').replace(/^l'/, '');
  const tower = TOWER.exec(bare)?.[1];
  return placeCalled(PLACES, subject, bare) ?? (tower ? `tower ${tower}` : bare.replace(PRESS_ARTICLE, 'press article '));
}
