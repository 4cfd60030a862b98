/** The record that an answer holds. A body that breaks off is a failure; only a whole one that is no JSON counts as empty. */
export async function readAnswer(response: Response): Promise<Record<string, unknown>> {
  const text = await response.text();
  try {
    const answer: unknown = JSON.parse(text);
    return answer && typeof answer === 'object' ? (answer as Record<string, unknown>) : {};
  } catch {
    return {};
  }
}
