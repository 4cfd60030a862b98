/**
 * What stands in the box once the answer has taken the place of the words that were sent. What was written behind them since stays there.
 * Nothing, where the words themselves have changed, or their last one has grown.
 */
export function withAnswer(now: string, sent: string, answer: string): string | undefined {
  const begun = now.trimStart();
  const since = begun.slice(sent.length);
  if (!begun.startsWith(sent) || (/[\p{L}\p{N}]$/u.test(sent) && /^['’-]?[\p{Lu}\p{Ll}\p{N}\p{M}]/u.test(since))) return undefined;
  // The sentence goes on: a full stop that only the answer has would part it.
  const goesOn = /^[^\n]*\S/.test(since) && !sent.endsWith('.');
  return (goesOn ? answer.replace(/(?<!\.)\.$/, '') : answer) + since;
}
