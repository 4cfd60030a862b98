/** Whether a file field takes a file, by the field's own `accept`. */
export function accepts(accept: string, { name, type }: Pick<File, 'name' | 'type'>): boolean {
  const rules = accept
    .toLowerCase()
    .split(',')
    .map((rule) => rule.trim())
    .filter(Boolean);
  const kind = type.toLowerCase();
  return (
    rules.length === 0 ||
    rules.some((rule) =>
      rule.startsWith('.') ? name.toLowerCase().endsWith(rule) : rule.endsWith('/*') ? kind.startsWith(rule.slice(0, -1)) : kind === rule,
    )
  );
}
