/** Puts a button into its busy state and out of it. What it showed at the first call is what it always comes back to. */
export function setLoading(button: HTMLButtonElement | null | undefined, loading: boolean, label = ''): void {
  if (!button) return;
  button.dataset.originalHtml ??= button.innerHTML;
  button.disabled = loading;
  if (!loading) button.innerHTML = button.dataset.originalHtml;
  else if (label) button.textContent = label;
}
