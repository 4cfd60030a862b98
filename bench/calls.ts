// From the press on Accept to the caller's moving picture: with everything that the two windows, the server and the devices do.
import { type Browser, chromium, type Page } from 'playwright';
import { requireChromium } from '../tools/chromium.ts';
import { type Comparison, middle } from './timing.ts';

const CAMERA = ['--use-fake-device-for-media-stream', '--use-fake-ui-for-media-stream'];
const ROUNDS = 5;

/** A browser with a made-up camera, in which each visitor has a window of their own. */
export async function callers(
  address: string,
  password: string,
): Promise<{ browser: Browser; visit(email: string, path: string): Promise<Page> }> {
  const browser = await chromium.launch({ executablePath: requireChromium(), args: CAMERA });
  return {
    browser,
    async visit(email, path) {
      const context = await browser.newContext({ baseURL: address, viewport: { width: 1440, height: 900 } });
      await context.request.post('/auth/sign-in', { data: { email, password }, headers: { Origin: address } });
      const page = await context.newPage();
      await page.goto(path);
      return page;
    },
  };
}

export async function acceptedCall(address: string, password: string): Promise<Comparison> {
  const { browser, visit } = await callers(address, password);
  const bare = await visit('member@zunt.example', '/demo/parts');
  const yardsticks = [];
  for (let round = 0; round < ROUNDS; round += 1) yardsticks.push(await bare.evaluate(twoConnections));
  await bare.context().close();

  const anna = await visit('member@zunt.example', '/?embed=messages');
  const jonas = await visit('second@zunt.example', '/?app=1&view=mail');
  const times = [];
  for (let round = 0; round < ROUNDS; round += 1) {
    await anna.locator('[data-chat-key="direct:second"]').click();
    await anna.getByRole('button', { name: 'Calls' }).click();
    await anna.getByRole('menuitem', { name: 'Video call' }).click();
    await jonas.locator('#incomingCall').waitFor();
    await anna.locator('.call-row').waitFor();
    const began = Date.now();
    await jonas.locator('#incomingCallAccept').click();
    const call = jonas.frameLocator('iframe[src*="/c/"]');
    await call.locator('#videos > :not(.self, .waiting)').waitFor();
    times.push(Date.now() - began);
    await call.locator('#leave').click();
    await anna.waitForURL(/embed=messages/);
  }
  await browser.close();
  return {
    name: 'from Accept to a moving picture',
    ours: middle(times),
    yardstick: middle(yardsticks),
    against: 'two connections on one page',
  };
}

/** Camera, offer, answer and the first picture, without a server. */
async function twoConnections(): Promise<number> {
  const began = performance.now();
  const stream = await navigator.mediaDevices.getUserMedia({ video: { width: 1280, height: 720 }, audio: true });
  const [here, there] = [new RTCPeerConnection(), new RTCPeerConnection()];
  here.onicecandidate = ({ candidate }) => candidate && there.addIceCandidate(candidate);
  there.onicecandidate = ({ candidate }) => candidate && here.addIceCandidate(candidate);
  const video = document.createElement('video');
  video.muted = true;
  document.body.append(video);
  const shown = new Promise((resolve) => video.requestVideoFrameCallback(resolve));
  there.ontrack = ({ streams: [received] }) => {
    video.srcObject = received!;
    void video.play().catch(() => {});
  };
  for (const track of stream.getTracks()) here.addTrack(track, stream);
  await here.setLocalDescription();
  await there.setRemoteDescription(here.localDescription!);
  await there.setLocalDescription();
  await here.setRemoteDescription(there.localDescription!);
  await shown;
  const time = performance.now() - began;
  for (const track of stream.getTracks()) track.stop();
  here.close();
  there.close();
  video.remove();
  return time;
}
