// The language that a message is written in.
import { ixoRequestedLanguage, languageOf } from './languages.ts';
import { ixoLocalizedCommand } from './localized-command.ts';
import { normalised } from './words.ts';

const WORDS = Object.entries({
  en: 'the and you your i can could would please how what where when which why with for from this that is are my me want need tell show open hello thanks account explain register sign complete verification identity',
  de: 'ich mich mir mein meine sie ihr ihre du dich dein bitte danke hallo guten tag wie was wo wann welche welcher warum möchte kann kannst können soll sollst öffnen öffne eröffnen konto bankkonto nicht und ist sind das der die den dem ein eine einen mit für zum zur haben funktioniert erklären zeige verstehe helfen deutsch gerne anmelden registrieren anschließend identität bestätigen bei',
  it: 'io tu lei mi mio mia grazie ciao buongiorno come cosa dove quando quale vorrei voglio posso puoi apri aprire conto banca non sono sei è che della degli gli il nel nella con perché spiegami mostra italiano certo registrarti registrati accedere accedi verificare verifica identità tua tuo tuoi poi scegli inserisci per su sul nello',
  fr: 'je tu vous moi mon ma mes merci bonjour salut comment quoi pourquoi où quand quel quelle veux voudrais peux pouvez ouvrir ouvre ouvrez compte banque ne pas est sont les des une du dans avec pour explique montre français bien sûr inscrivez inscrire connectez connexion vérifiez votre identité puis saisissez choisissez',
  es: 'yo tú usted me mi mis gracias hola buenos cómo qué dónde cuándo cuál quiero puedo puedes quisiera abre abrir cuenta banco no soy eres está están los las del una con para porque explica muestra español regístrate registrarte inicia sesión después verifica identidad correo electrónico el en y',
  pt: 'eu tu você voce meu minha meus minhas obrigado obrigada olá bom como o que onde quando qual quero posso pode abra abrir conta banco não nao estou estão uma dos das num numa para com porque explica mostre português registe registar inicie sessão depois verifique identidade endereço correio sua seu e ou',
}).map(([code, words]) => [code, words.split(' ')] as const);

/** Letters that only one of these languages has. */
const SIGNS: readonly [code: string, sign: RegExp][] = [
  ['de', /[äöüß]/],
  ['pt', /[ãõ]/],
  ['es', /[¿¡ñ]/],
];

const askedLanguage = (message: unknown): string => ixoRequestedLanguage(message) || (ixoLocalizedCommand(message)?.language ?? '');

/** One of the seven languages; the fallback's when the words decide nothing. */
export function ixoLanguage(message: unknown, fallback = ''): string {
  const asked = askedLanguage(message);
  if (asked) return asked;
  const text = normalised(message);
  if (/(?=\p{Script=Arabic})\p{L}/u.test(text)) return 'ar';
  const written = text.match(/\p{L}+/gu) ?? [];
  const scores = new Map(WORDS.map(([code]) => [code, 0]));
  const add = (code: string, points: number): unknown => scores.set(code, scores.get(code)! + points);
  for (const word of written) {
    const knownIn = WORDS.filter(([, words]) => words.includes(word));
    for (const [code] of knownIn) add(code, knownIn.length === 1 ? 3 : 1);
  }
  for (const [code, sign] of SIGNS) if (sign.test(text)) add(code, 2);
  const [first, second] = [...scores].sort(([, one], [, other]) => other - one);
  return first![1] > second![1] ? first![0] : languageOf(fallback);
}

const GERMAN = WORDS.find(([code]) => code === 'de')![1];
/** Within a sentence names are written large, and German nouns. */
const withoutNames = (message: string): string =>
  message.replace(/(?<=\p{L},? )\p{Lu}\p{Ll}+/gu, (word) => (GERMAN.includes(word.toLowerCase()) ? word : ' '));

/** The language that somebody goes on in. "No" belongs to three, and "Mia" to whoever is called so: they decide nothing. */
export function spokenLanguage(message: string, fallback = ''): string {
  const words = message.replace(/(?<!\p{L})no(?!\p{L})/giu, ' ');
  return askedLanguage(words) || ixoLanguage(withoutNames(words), fallback);
}
