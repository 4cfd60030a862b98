/** Puts a button into its busy state and out of it. What it showed at the first call is what it always comes back to. */
export function setLoading(button: HTMLButtonElement | null | undefined, loading: boolean, label = ''): void {
  if (!button) return;
  if (loading) button.dataset.originalHtml ??= button.innerHTML;
  button.disabled = loading;
  if (loading && label) button.textContent = label;
  // It may have been called something else since the last time.
  const { originalHtml } = button.dataset;
  if (loading || originalHtml === undefined) return;
  button.innerHTML = originalHtml;
  delete button.dataset.originalHtml;
}
