const RAISED = '⁰¹²³⁴⁵⁶⁷⁸⁹';

/** Digits as they are written above the line: a footnote's must not join the number before it. References to letters stay. */
export const raised = (text: string): string =>
  text.replace(/&[^;\s]{1,12};|\d/g, (found) => (found.length > 1 ? found : RAISED[Number(found)]!));
