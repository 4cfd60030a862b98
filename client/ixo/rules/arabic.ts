// Requests in Arabic. Everything is compared in one folded form, without vowel marks and with one shape for each letter.
import { ARABIC_NAMES, SITE } from './names.ts';
import { isQuotedOrLinked, NUMBER, normalised, type PlaceNames, placeCalled, wholeWord } from './words.ts';

/** What a request to open a place asks for, in the English words that the quick navigation reads. */
export interface IxoNavigationCommand {
  language: string;
  command: string;
}

const ADDRESS = new RegExp(`^(?:(?:يا|مرحبا|اهلا|hey)\\s+)?(?:ixo|${ARABIC_NAMES.assistant.join('|')})(?:[\\s،,:]+|$)`);

export function ixoArabicText(message: unknown): string {
  return normalised(message)
    .replace(/[\u0610-\u061a\u064b-\u065f\u0670\u06d6-\u06ed\u0640]/g, '')
    .replace(/[أإآٱ]/g, 'ا')
    .replace(/ى/g, 'ي')
    .replace(/[\u0660-\u0669\u06f0-\u06f9]/g, (digit) => String(digit.charCodeAt(0) & 15))
    .replace(/(?<![.!?؟،؛])[.!?؟،؛]+$/, '')
    .trim()
    .replace(/\s+/g, ' ')
    .replace(ADDRESS, '')
    .trim();
}

const BOUNDS = '\\s،؛';
const REFUSED = wholeWord(
  'لا|ليس|لم|لن|بدون|دون|مشكلة|خطا|مثال|اذا|كلمة المرور|كلمات المرور|المفتاح الخاص|المفاتيح الخاصة|الكود المصدري|الشيفرة المصدرية|المصدر البرمجي|التعليمات الداخلية|البيانات الخاصة',
  BOUNDS,
);
const ACTIONS = wholeWord(
  'و?(?:حول|تحويل|ارسل|ارسال|ادفع|دفع|اشتري|اشتر|شراء|بيع|بع|نفذ|تنفيذ|اصدر|اصدار|انشر|احذف|حذف|عدل|تعديل)',
  BOUNDS,
);
const OUTSIDE_FIRMS = /ايروالكس|نيوم/;

/** A negation, a secret, money that moves, something deleted: such a sentence opens nothing by itself. */
export function ixoArabicUnsafeNavigation(message: unknown): boolean {
  const text = ixoArabicText(message);
  return REFUSED.test(text) || ACTIONS.test(text) || OUTSIDE_FIRMS.test(text);
}

const REQUEST = new RegExp(
  '^(?:(?:من فضلك|لو سمحت|رجاءا|رجاء) )?' +
    '(?:(?:هل يمكنك|هل تستطيع|ممكن|اريد ان|اريد|ارغب في|كيف يمكنني|كيف استطيع|كيف) )?' +
    '(?:افتح لي|افتح|فتح|اظهر لي|ارني|وريني|اعرض لي|اعرض|خذني|وديني|انتقل|اذهب|ادخل|الوصول|اصل|اين اجد|وين اجد|اين يوجد|اين|وين)' +
    '(?: (?:الي|في|علي))? (.+)$',
);
const EXPLANATION = /[،,]? واشرح(?: لي)? (?:كيف يعمل|كيف تعمل|كيفية استخدامها?|طريقة استخدامها?|ذلك)$/;
const PLEASE_AT_END = / (?:من فضلك|لو سمحت|رجاء)$/;
const MORE_THAN_ONE = wholeWord('ثم|و', BOUNDS);
const TOWER = new RegExp(`^(?:البرج|برج|المبني|مبني|القاعة|قاعة) ${NUMBER}$`);
const ARTICLE = /^(?:مقال|المقال|تقرير|التقرير)(?: الصحفي)?(?: عن)? (.+)$/;

const { assistant, platform, publicName, bank } = ARABIC_NAMES;
const called = (word: string, names: string[]): string => names.map((name) => `${word} ${name}`).join('|');

/** What is opened, and what people call it. */
const PLACES: PlaceNames = [
  ['bank', `البنك|بنك|المصرف|الخدمات المصرفية|dezezir|zunt pay|${bank.join('|')}`],
  [
    'an account',
    'حساب|حساب جديد|حسابا جديدا|حساب مصرفي|حساب بنكي|حساب مصرفي جديد|حساب بنكي جديد|حساب في zuntpay|حساب جديد في zuntpay|حسابا مصرفيا|حسابا بنكيا',
  ],
  ['my bank account', 'حسابي|حسابي البنكي|حسابي المصرفي|حسابي في zuntpay|حساباتي|محفظتي|محفظتي الرقمية'],
  ['registration', `التسجيل|تسجيل|صفحة التسجيل|تسجيل ${SITE}|التسجيل في ${SITE}|التسجيل في ${publicName}`],
  ['login', 'تسجيل الدخول|الدخول|صفحة تسجيل الدخول|login'],
  ['marketplace', `السوق|سوق|السوق الالكتروني|المتاجر|السوق التجاري|marketplace|zunt land|${SITE}|${publicName}`],
  ['exchange', `البورصة|بورصة|سوق الاوراق المالية|zunt exchange|exchange|بورصة ${platform}`],
  ['converter', 'المحول|محول|محول الاوراق المالية|converter'],
  ['press', 'الصحافة|الاخبار|اخبار|المقالات|الصحافة والاخبار|zunt press|press'],
  ['chat ixo', `المحادثة|الدردشة|دردشة|chatixo|chat ixo|${called('تشات', assistant)}|${called('شات', assistant)}`],
  ['email', 'البريد|البريد الالكتروني|بريدي الالكتروني|بريدي|صندوق الوارد|رسائل البريد|email|e-mail'],
  ['contacts', 'جهات الاتصال|جهات اتصالي|دفتر العناوين|vadozud evereravo'],
  ['identity verification', 'التحقق من الهوية|اثبات الهوية|توثيق الهوية|kyc'],
  ['zuntcloud', 'السحابة|الملفات|المستندات|وثائقي|ملفاتي|dorovarez|zunt cloud'],
  ['apps', 'التطبيقات|تطبيقات|apps'],
  ['company formation', 'تاسيس شركة|انشاء شركة|تسجيل شركة|استمارة تاسيس الشركة|company formation'],
  ['company reform', 'اعادة هيكلة الشركة|company reform'],
  ['shop builder', 'منشي المتجر|منشئ المتجر|تصميم المتجر|rorazaderod|shop builder'],
  ['bookkeeping', 'المحاسبة|مسك الدفاتر|الدفاتر المحاسبية|books'],
  ['my shop', 'متجري|المتجر الخاص بي'],
  ['my office', 'مكتبي|المكتب الخاص بي'],
  ['professional membership', 'العضوية المهنية|عضوية الاعمال'],
  ['trading workspace', 'التداول|منصة التداول'],
  ['trading robot', 'روبوت التداول|الروبوت التجاري'],
  ['asset tokenisation', 'ترميز الاصول|ترميز الاوراق المالية'],
  ['green certificate', 'الشهادة الخضراء'],
  ['ixo helper', `المساعد|ixo|مساعد ${platform}|${called('مساعد', assistant)}`],
];

/** One request, one place of the table; anything else is for the server. */
export function ixoArabicCommand(message: unknown): IxoNavigationCommand | undefined {
  const text = ixoArabicText(message);
  if (text.length > 240 || !/\p{Script=Arabic}/u.test(text) || isQuotedOrLinked(text) || ixoArabicUnsafeNavigation(text)) return;
  const subject = REQUEST.exec(text)?.[1]?.replace(EXPLANATION, '').replace(PLEASE_AT_END, '').trim();
  if (!subject || ixoArabicUnsafeNavigation(subject) || MORE_THAN_ONE.test(subject)) return;
  const open = (target: string): IxoNavigationCommand => ({ language: 'ar', command: `open ${target}` });
  const place = placeCalled(PLACES, subject);
  if (place) return open(place);
  const tower = TOWER.exec(subject)?.[1];
  if (tower) return open(`tower ${tower}`);
  const article = ARTICLE.exec(subject)?.[1];
  return article && !ixoArabicUnsafeNavigation(article) ? open(`press article ${article}`) : undefined;
}
