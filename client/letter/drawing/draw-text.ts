// Draws the words of a page as the browser has laid them out: each word in its own place, with what marks it.

/** A picture of a page, and how places on the screen become places on it. */
export interface PageDrawing {
  context: CanvasRenderingContext2D;
  /** Of the page on the screen. */
  left: number;
  top: number;
  /** Pixels of the picture for one of the screen. */
  across: number;
  down: number;
  /** Pixels of the picture for one of the page's own, whatever its zoom. */
  scale: number;
}

interface TextMarks {
  underline: boolean;
  strike: boolean;
  /** A colour; empty without one. */
  highlight: string;
}

/** What a text's element says about how it is drawn. */
interface TextLook extends TextMarks {
  font: string;
  size: number;
  colour: string;
  direction: 'ltr' | 'rtl';
  /** Where the letters stand within the height of their box, as a share of it. */
  baseline: number;
}

const TRANSPARENT = /^(transparent|rgba\(0, 0, 0, 0\))$/;

/** What a text inherits from the elements around it, up to the page's body. */
function letterTextMarks(element: Element, body: Element): TextMarks {
  const marks = { underline: false, strike: false, highlight: '' };
  for (let at: Element | null = element; at; at = at === body ? null : at.parentElement) {
    const { textDecorationLine, backgroundColor } = getComputedStyle(at);
    marks.underline ||= textDecorationLine.includes('underline');
    marks.strike ||= textDecorationLine.includes('line-through');
    if (!marks.highlight && !TRANSPARENT.test(backgroundColor)) marks.highlight = backgroundColor;
  }
  return marks;
}

/** Only these stand apart from their neighbours in a justified line, so each is drawn by itself. */
const CJK = String.raw`\u2e80-\ua4cf\uf900-\ufaff\uff00-\uffef\u{20000}-\u{3ffff}`;
const WORDS = new RegExp(String.raw`[${CJK}]\p{M}*|[^\s${CJK}]+`, 'gu');
const RIGHT_TO_LEFT = /[\u0590-\u08ff\ufb1d-\ufdff\ufe70-\ufeff]/;
/** Shown only where a line ends at it. */
const SOFT_HYPHEN = '\u00ad';
/** Two characters whose tops are further apart stand on two lines. */
const SAME_LINE = 1;

const characters = new Intl.Segmenter(undefined, { granularity: 'grapheme' });

/** `left` names rows that are not drawn. */
export function drawPageText(drawing: PageDrawing, body: HTMLElement, left = ''): void {
  const looks = new Map<Element, TextLook>();
  const lookOf = (element: Element): TextLook => {
    const look = looks.get(element) ?? textLook(drawing, element, body);
    looks.set(element, look);
    return look;
  };
  // Each run is placed by its left edge, whichever way it reads.
  drawing.context.textAlign = 'left';
  for (const item of body.querySelectorAll('li')) drawMarker(drawing, item, lookOf);
  const texts = document.createTreeWalker(body, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    if (!text.parentElement!.closest(`.letter-asset-controls${left && `, ${left}`}`)) drawText(drawing, text, lookOf(text.parentElement!));
  }
}

function textLook({ context, scale }: PageDrawing, element: Element, body: Element): TextLook {
  const { fontStyle, fontWeight, fontSize, fontFamily, color, direction } = getComputedStyle(element);
  const size = Number.parseFloat(fontSize) * scale;
  const font = `${fontStyle} ${fontWeight} ${size}px ${fontFamily}`;
  context.font = font;
  const { fontBoundingBoxAscent: above, fontBoundingBoxDescent: below } = context.measureText('x');
  return {
    ...letterTextMarks(element, body),
    font,
    size,
    colour: color,
    direction: direction === 'rtl' ? 'rtl' : 'ltr',
    baseline: above / (above + below),
  };
}

/** One for all: the browser keeps every range in line with what is written, until it is collected. */
const range = document.createRange();

function measure(text: Text, start: number, end: number): DOMRectList {
  range.setStart(text, start);
  range.setEnd(text, end);
  return range.getClientRects();
}

const boxesOf = (text: Text, start: number, end: number): DOMRect[] =>
  [...measure(text, start, end)].filter(({ width, height }) => width && height);

function drawText(drawing: PageDrawing, text: Text, look: TextLook): void {
  const { context } = drawing;
  if (look.highlight || look.underline || look.strike) for (const box of boxesOf(text, 0, text.length)) drawMarks(drawing, box, look);
  context.font = look.font;
  context.fillStyle = look.colour;
  for (const { 0: word, index } of text.data.matchAll(WORDS)) {
    const boxes = measure(text, index, index + word.length);
    if (boxes.length === 1) drawRun(drawing, word, boxes[0]!, look, directionOf(word) ?? look.direction);
    else if (boxes.length) drawBrokenWord(drawing, text, word, index, look);
  }
}

/** A word on two lines, or one that reads both ways: what stands together is drawn together. */
function drawBrokenWord(drawing: PageDrawing, text: Text, word: string, start: number, look: TextLook): void {
  let run = '';
  let place: DOMRect | undefined;
  /** How far the run reaches to the right. */
  let end = 0;
  const draw = (): void => {
    if (place) drawRun(drawing, run.endsWith(SOFT_HYPHEN) ? `${run}\u2010` : run, place, look, look.direction);
  };
  for (const { segment, index } of characters.segment(word)) {
    const box = boxesOf(text, start + index, start + index + segment.length).at(-1);
    const isApart = (left: DOMRect, right: DOMRect): boolean =>
      Math.abs(right.top - left.top) > SAME_LINE || right.left > end + SAME_LINE || right.right < left.left - SAME_LINE;
    if (place && box && isApart(place, box)) {
      draw();
      run = '';
      place = undefined;
    }
    run += segment;
    if (!box) continue;
    end = place ? Math.max(end, box.right) : box.right;
    if (!place || box.left < place.left) place = box;
  }
  draw();
}

/** Which way a word reads that stands in one piece; a sign alone reads as the text around it. */
function directionOf(word: string): TextLook['direction'] | undefined {
  if (RIGHT_TO_LEFT.test(word)) return 'rtl';
  return /\p{L}/u.test(word) ? 'ltr' : undefined;
}

const baselineOf = ({ top: pageTop, down }: PageDrawing, { top, height }: DOMRect, { baseline }: TextLook): number =>
  (top - pageTop + height * baseline) * down;

function drawRun(drawing: PageDrawing, run: string, box: DOMRect, look: TextLook, direction: TextLook['direction']): void {
  const { context, left, across } = drawing;
  context.direction = direction;
  context.fillText(run, (box.left - left) * across, baselineOf(drawing, box, look));
}

function drawMarks(drawing: PageDrawing, box: DOMRect, look: TextLook): void {
  const { context, left, top, across, down } = drawing;
  const { highlight, underline, strike, size, colour } = look;
  const x = (box.left - left) * across;
  const width = box.width * across;
  const baseline = baselineOf(drawing, box, look);
  const bar = (above: number): void => context.fillRect(x, baseline - above * size, width, Math.max(1, size / 16));
  if (highlight) {
    context.fillStyle = highlight;
    context.fillRect(x, (box.top - top) * down, width, box.height * down);
  }
  context.fillStyle = colour;
  if (underline) bar(-0.1);
  if (strike) bar(0.28);
}

/** How far a list's numbers and bullets end before the text, in letters' heights. */
const MARKER_GAP = 0.4;

function drawMarker(drawing: PageDrawing, item: HTMLLIElement, lookOf: (element: Element) => TextLook): void {
  const { context, left, across } = drawing;
  const look = lookOf(item);
  const [box] = item.getClientRects();
  const { listStyleType } = getComputedStyle(item);
  if (!box || listStyleType === 'none') return;
  const list = item.parentElement;
  const items = [...(list?.children ?? [])].filter(({ localName }) => localName === 'li');
  const marker = list instanceof HTMLOListElement ? `${(list.start || 1) + items.indexOf(item)}.` : '•';
  const baseline = firstBaseline(drawing, item, lookOf);
  const rightToLeft = look.direction === 'rtl';
  context.font = look.font;
  context.fillStyle = look.colour;
  context.direction = look.direction;
  context.textAlign = rightToLeft ? 'left' : 'right';
  const edge = rightToLeft ? box.right : box.left;
  const gap = MARKER_GAP * look.size * (rightToLeft ? 1 : -1);
  context.fillText(marker, (edge - left) * across + gap, baseline);
  context.textAlign = 'left';
}

/** The marker stands on the line of the first words, which may be larger than itself. */
function firstBaseline(drawing: PageDrawing, item: HTMLLIElement, lookOf: (element: Element) => TextLook): number {
  const texts = document.createTreeWalker(item, NodeFilter.SHOW_TEXT);
  while (texts.nextNode()) {
    const text = texts.currentNode as Text;
    const [box] = boxesOf(text, 0, text.length);
    if (box) return baselineOf(drawing, box, lookOf(text.parentElement!));
  }
  const { baseline, size } = lookOf(item);
  const line = Number.parseFloat(getComputedStyle(item).lineHeight) * drawing.scale;
  return (item.getBoundingClientRect().top - drawing.top) * drawing.down + line / 2 + (baseline - 0.5) * size;
}
