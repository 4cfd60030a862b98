import { arrangeVideos, showOther } from '#calls/page/tiles.ts';
import { type Comparison, middle } from './timing.ts';

/** All work of the frame in which the pictures are arranged anew, such as while the window is sized. */
async function frameWith(others: number): Promise<number> {
  document.body.innerHTML = '<main id="room" style="height:900px"><div id="videos" style="height:100%"></div></main><p id="calling"></p>';
  const style = document.createElement('style');
  style.textContent = '#videos { display: grid; grid-template: repeat(var(--call-rows), 1fr) / repeat(var(--call-columns), 1fr) }';
  const area = document.querySelector<HTMLElement>('#videos')!;
  area.before(style);
  for (let other = 0; other < others; other += 1) showOther(String(other), new MediaStream());
  const times: number[] = [];
  for (let round = 0; round < 30; round += 1) {
    area.style.width = `${900 + round * 10}px`;
    let time = -performance.now();
    arrangeVideos();
    time += performance.now();
    await new Promise<void>((resolve) => {
      // What arranging left for the next frame runs before this.
      requestAnimationFrame((began) => {
        void area.offsetHeight;
        time += Math.max(0, performance.now() - Math.max(began, 0));
        resolve();
      });
    });
    times.push(time);
  }
  return middle(times);
}

export async function elevenTiles(): Promise<Comparison> {
  const yardstick = await frameWith(1);
  return { name: 'arranging eleven pictures of a call', ours: await frameWith(11), yardstick, against: 'arranging one' };
}
