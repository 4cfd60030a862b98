import type { ApiError } from '#page/asking/ask-server.ts';

/** Tells somebody whose session ended here where to sign in again, in a window of its own: what they typed stays. */
export async function withSession<Answer>(asking: Promise<Answer>): Promise<Answer> {
  const signInAgain = document.getElementById('xrSignInAgain');
  const show = (isEnded: boolean): void => void (signInAgain && Object.assign(signInAgain, { hidden: !isEnded }));
  try {
    const answer = await asking;
    show(false);
    return answer;
  } catch (failure) {
    if ((failure as Partial<ApiError>).status === 401) show(true);
    throw failure;
  }
}
