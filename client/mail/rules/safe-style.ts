// Which styles a text may carry: for each property the values let through, and how they are written.

interface StyleLimits {
  /** Signatures are drawn to the pixel, so they may use finer sizes than written text. */
  signatureStyleMode?: boolean;
  /** The element keeps a width above 600 px. */
  anyWidth?: boolean;
}

/** What a value is written as; undefined when this rule does not take it. */
type Rule = (value: string, limits: StyleLimits) => string | undefined;

const FONT_FAMILIES = new Map([
  ['neo sans', 'Neo Sans'],
  ['neo-sans', 'Neo Sans'],
  ['aptos', 'Aptos'],
  ['arial', 'Arial'],
  ['courier new', 'Courier New'],
  ['georgia', 'Georgia'],
  ['helvetica neue', 'Helvetica Neue'],
  ['times new roman', 'Times New Roman'],
  ['verdana', 'Verdana'],
  ['helvetica', 'Helvetica'],
  ['tahoma', 'Tahoma'],
  ['trebuchet ms', 'Trebuchet MS'],
  ['garamond', 'Garamond'],
  ['palatino', 'Palatino'],
  ['palatino linotype', 'Palatino'],
]);

/** Families that bring what to fall back on; the others stand alone. */
const FONT_STACKS = new Map([
  ['Neo Sans', '"Neo Sans",Arial,sans-serif'],
  ['Aptos', 'Aptos,Arial,sans-serif'],
  ['Courier New', '"Courier New",monospace'],
  ['Georgia', 'Georgia,serif'],
  ['Times New Roman', '"Times New Roman",Times,serif'],
  ['Helvetica', 'Helvetica,Arial,sans-serif'],
  ['Tahoma', 'Tahoma,Verdana,sans-serif'],
  ['Trebuchet MS', '"Trebuchet MS",Arial,sans-serif'],
  ['Garamond', 'Garamond,Georgia,serif'],
  ['Palatino', '"Palatino Linotype",Palatino,Georgia,serif'],
]);

const NAMED_COLORS = new Set(['black', 'blue', 'brown', 'gray', 'green', 'navy', 'orange', 'purple', 'red', 'teal', 'white']);
const NUMBERED_COLOR = /^(?:#(?:[\da-f]{3}|[\da-f]{6})|rgba?\(\s*\d{1,3}\s*,\s*\d{1,3}\s*,\s*\d{1,3}\s*(?:,\s*(?:0|1|0?\.\d+)\s*)?\))$/;
const NAMED_SIZES = new Set(['x-small', 'small', 'medium', 'large', 'x-large']);

/** The name of the first family, when it is known. */
export function safeFontFamily(value: string): string | undefined {
  const first = value.split(',', 1)[0]!.trim().replace(/^["']/, '').replace(/["']$/, '');
  return FONT_FAMILIES.get(first.toLowerCase());
}

export function safeColor(value: string): string | undefined {
  const color = value.trim().toLowerCase();
  return NAMED_COLORS.has(color) || NUMBERED_COLOR.test(color) ? color : undefined;
}

function safeFontSize(value: string, { signatureStyleMode }: StyleLimits): string | undefined {
  const size = value.trim().toLowerCase();
  const measured = /^(\d+(?:\.\d+)?)(px|pt|em)$/.exec(size);
  if (!measured) return NAMED_SIZES.has(size) ? size : undefined;
  const number = Number(measured[1]);
  const unit = measured[2] as 'px' | 'pt' | 'em';
  const fits = {
    px: number > 0 && number <= 48 && (signatureStyleMode || number >= 8),
    pt: number >= 6 && number <= 36,
    em: signatureStyleMode && number > 0 && number <= 6,
  }[unit];
  return fits ? number + unit : undefined;
}

const lower =
  (accepted: RegExp): Rule =>
  (value) =>
    accepted.test(value) ? value.toLowerCase() : undefined;

const unchanged =
  (accepted: RegExp): Rule =>
  (value) =>
    accepted.test(value) ? value : undefined;

/** A number up to a bound and its unit, written as shortly as the number can be. */
const measure =
  (accepted: RegExp, unit: string, most: number): Rule =>
  (value) => {
    const number = accepted.test(value) ? Number.parseFloat(value) : Number.NaN;
    return number <= most ? number + unit : undefined;
  };

const fontFamily: Rule = (value) => {
  const family = safeFontFamily(value);
  return family && (FONT_STACKS.get(family) ?? family);
};

const WIDTH = /^\d{1,4}px$/i;
const MAX_WIDTH = measure(WIDTH, 'px', 600);
const ANY_WIDTH = measure(WIDTH, 'px', Number.POSITIVE_INFINITY);

const SIDE = lower(/^(?:left|center|right|justify)$/i);
const LINES = lower(/^(?:none|underline|line-through|underline line-through|line-through underline)$/i);
const LINE = lower(/^[123]px\s+solid\s+(?:#[\da-f]{3}|#[\da-f]{6}|[a-z]+)$/i);
const TEXT_SIZE_ADJUST = unchanged(/^100%$/);

const RULES = new Map<string, Rule[]>([
  ['font-family', [fontFamily]],
  ['font-size', [safeFontSize]],
  ['text-size-adjust', [TEXT_SIZE_ADJUST]],
  ['-webkit-text-size-adjust', [TEXT_SIZE_ADJUST]],
  ['font-weight', [lower(/^(?:normal|bold|[1-9]00)$/i)]],
  ['font-style', [lower(/^(?:normal|italic)$/i)]],
  ['text-decoration', [LINES]],
  ['text-decoration-line', [LINES]],
  ['color', [safeColor]],
  ['background-color', [safeColor]],
  ['text-align', [SIDE]],
  ['line-height', [unchanged(/^(?:1|1\.15|1\.2|1\.35|1\.5|1\.75|2)$/)]],
  ['width', [(value, limits) => (limits.anyWidth ? ANY_WIDTH : MAX_WIDTH)(value, limits), unchanged(/^(?:\d|[1-9]\d|100)%$/)]],
  ['height', [lower(/^(?:[0-5]?\d{1,2}|600)px$/i)]],
  ['display', [lower(/^(?:block|inline|inline-block)$/i)]],
  ['float', [lower(/^(?:left|right|none)$/i)]],
  ['clear', [lower(/^(?:left|right|both|none)$/i)]],
  ['margin', [lower(/^(?:0|auto|\d{1,2}px)(?:\s+(?:0|auto|\d{1,2}px)){0,3}$/i)]],
  ['padding', [lower(/^(?:0|\d{1,2}px)(?:\s+(?:0|\d{1,2}px)){0,3}$/i)]],
  ['vertical-align', [lower(/^(?:top|middle|bottom|baseline)$/i)]],
  ['border-collapse', [lower(/^(?:collapse|separate)$/i)]],
  ['table-layout', [lower(/^(?:auto|fixed)$/i)]],
  ['border-top', [LINE]],
  ['border-right', [LINE]],
  ['border-bottom', [LINE]],
  ['border-left', [LINE]],
  ['max-width', [lower(/^(?:100%|\d{1,3}px)$/i)]],
  ['white-space', [unchanged(/^(?:normal|nowrap)$/)]],
]);

/** A plain number with its unit, from a bound below to one above, written as it came. */
const between =
  (accepted: RegExp, least: number, most: number): Rule =>
  (value) => {
    const number = accepted.test(value) ? Number.parseFloat(value) : Number.NaN;
    return number >= least && number <= most ? value : undefined;
  };

const LENGTH = [measure(/^\d{1,4}(?:\.\d{1,2})?px$/i, 'px', Number.POSITIVE_INFINITY), measure(/^\d{1,3}(?:\.\d{1,20})?em$/i, 'em', 200)];

/** What a signature may use beside the rules above. */
const SIGNATURE_ALONE: [property: string, rules: Rule[]][] = [
  ['line-height', [between(/^\d+(?:\.\d+)?$/, Number.MIN_VALUE, 3)]],
  ['letter-spacing', [between(/^-?\d+(?:\.\d+)?px$/i, -5, 5)]],
  ['width', LENGTH],
  ['height', LENGTH],
  ['margin', [lower(/^(?:0|auto|\d{1,3}(?:\.\d{1,2})?px)(?:\s+(?:0|auto|\d{1,3}(?:\.\d{1,2})?px)){0,3}$/i)]],
  ['padding', [lower(/^(?:0|\d{1,3}(?:\.\d{1,2})?px)(?:\s+(?:0|\d{1,3}(?:\.\d{1,2})?px)){0,3}$/i)]],
  ['margin-top', [lower(/^(?:0|\d{1,3}(?:\.\d{1,2})?px)$/i)]],
  ['margin-right', [lower(/^(?:0|auto)$/i)]],
];
const SIGNATURE_RULES = new Map([
  ...RULES,
  ...SIGNATURE_ALONE.map(([property, rules]) => [property, [...rules, ...(RULES.get(property) ?? [])]] as const),
]);

// A family's name stands between references to quotes, whose semicolons would cut the style in two.
const quotes = (style: string): string =>
  style.includes('&') ? style.replace(/&(?:quot|#0*34);/gi, '"').replace(/&(?:apos|#0*39);/gi, "'") : style;

/** The declarations of a style attribute that pass; empty when none does. */
export function safeStyle(style: string, limits: StyleLimits): string {
  const accepted = limits.signatureStyleMode ? SIGNATURE_RULES : RULES;
  const kept: string[] = [];
  for (const declaration of quotes(style).split(';')) {
    const colon = declaration.indexOf(':');
    if (colon < 1) continue;
    const property = declaration.slice(0, colon).trim().toLowerCase();
    const value = declaration.slice(colon + 1).trim();
    for (const rule of accepted.get(property) ?? []) {
      const written = rule(value, limits);
      if (written === undefined) continue;
      kept.push(`${property}:${written}`);
      break;
    }
  }
  return kept.join(';');
}
