import { type Comparison, middle } from './timing.ts';

/** How long the main page's markup takes while eight people sign in, beside the same on a quiet server. */
export async function pageAnswer(address: string): Promise<Comparison> {
  const time = async (): Promise<number> => {
    const began = performance.now();
    await (await fetch(address, { headers: { 'Accept-Encoding': 'br' } })).arrayBuffer();
    return performance.now() - began;
  };
  await time();
  const quiet: number[] = [];
  for (let run = 0; run < 50; run += 1) quiet.push(await time());

  let signingIn = 8;
  const signIn = async (_: unknown, index: number): Promise<void> => {
    const body = JSON.stringify({ email: `nobody${index}@zunt.example`, password: 'a guess' });
    await fetch(`${address}/auth/sign-in`, { method: 'POST', headers: { Origin: address }, body });
    signingIn -= 1;
  };
  const all = Array.from({ length: signingIn }, signIn);
  const busy: number[] = [];
  while (signingIn > 0) busy.push(await time());
  await Promise.all(all);
  return { name: 'the main page beside eight sign-ins', ours: middle(busy), yardstick: middle(quiet), against: 'the same alone' };
}
