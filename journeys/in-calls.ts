// What journeys with calls share.
import type { BrowserContextOptions, Frame, Page } from 'playwright';
import { expect } from 'vitest';
import type { RunningPlatform } from './platform.ts';

/** The call that a page shows: in a window over it, or in the page's own place. */
export async function callOf(page: Page): Promise<Frame> {
  const find = () => page.frames().find((frame) => new URL(frame.url(), 'http://x').pathname.startsWith('/c/'));
  await expect.poll(() => !!find()).toBe(true);
  return find()!;
}

/** Somebody else's picture is on the screen and moves. */
export const seesMovingPicture = (call: Frame) =>
  call.waitForFunction(() =>
    [...document.querySelectorAll<HTMLVideoElement>('#videos > :not(.self, .waiting)')].some(
      (video) => video.getVideoPlaybackQuality().totalVideoFrames > 2,
    ),
  );

export const count = (page: Page) => page.locator('#count').textContent();

/** A guest who opened a call's link and joined with a name. */
export async function guestIn(platform: RunningPlatform, address: string, name: string, options?: BrowserContextOptions): Promise<Page> {
  const page = await platform.visit(undefined, options);
  await page.goto(address);
  await page.locator('#guestName').fill(name);
  await page.locator('#join').click();
  await page.locator('#room').waitFor();
  return page;
}

export async function meetingLink(platform: RunningPlatform): Promise<string> {
  const anna = await platform.visit('member@zunt.example');
  const wanted = { profile: 'member', invitee: { profileId: 'second' }, startsAt: '2031-01-01T10:00Z', channel: 'message' };
  const answer = await anna.request.post('/api/meeting-invitations', { data: wanted, headers: { Origin: platform.address } });
  return `/c/${(await answer.json()).invitation.code}`;
}
