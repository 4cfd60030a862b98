import type { Frame, Page } from 'playwright';
import { expect, test } from 'vitest';
import { startPlatform } from './platform.ts';

const platform = await startPlatform({ camera: true });

const callOf = async (page: Page): Promise<Frame> => {
  const find = () => page.frames().find((frame) => new URL(frame.url(), 'http://x').pathname.startsWith('/c/'));
  await expect.poll(() => !!find()).toBe(true);
  return find()!;
};
/** Somebody else's picture is on the screen and moves. */
const seesMovingPicture = (call: Frame) =>
  call.waitForFunction(() =>
    [...document.querySelectorAll<HTMLVideoElement>('#videos > :not(.self, .waiting)')].some(
      (video) => video.getVideoPlaybackQuality().totalVideoFrames > 2,
    ),
  );

async function ring(target = 'second', button = '#chatCall'): Promise<Page> {
  const anna = await platform.visit('member@zunt.example');
  await anna.goto('/?embed=messages');
  await anna.locator(`[data-chat-key="direct:${target}"]`).click();
  await anna.locator(button).click();
  await callOf(anna);
  return anna;
}
async function atWork(email: string): Promise<Page> {
  const page = await platform.visit(email);
  await page.goto('/?app=1&view=mail');
  return page;
}

test('members ring each other, see each other, and the call ends for both', async () => {
  const jonas = await atWork('second@zunt.example');
  const anna = await ring();
  await expect.poll(() => jonas.locator('#incomingCallName').textContent()).toBe('Video call from Anna Berg');
  await jonas.locator('#incomingCallAccept').click();
  const [hers, his] = [await callOf(anna), await callOf(jonas)];
  await Promise.all([hers, his].map(seesMovingPicture));
  await expect.poll(() => hers.locator('#count').textContent()).toMatch(/^2 \/ 12 participants/);
  await his.locator('#leave').click();
  await expect.poll(() => anna.url()).toContain('/chatixo/messages');
  await expect.poll(() => jonas.frames().some((frame) => frame.url().includes('/c/'))).toBe(false);
});

test('a meeting is invited to, moved and declined, with its drawn picture', async () => {
  const anna = await platform.visit('member@zunt.example');
  const jonas = await platform.visit('second@zunt.example');
  // Beside the chats, the column of the desk shows invitations as pictures.
  const openChat = async (page: Page, key: string) => {
    await page.goto('/office');
    const column = page.frameLocator('#columnFrame');
    await column.locator(`[data-chat-key="${key}"]`).click();
    return column;
  };
  const [hers, his] = await Promise.all([openChat(anna, 'direct:second'), openChat(jonas, 'direct:member')]);
  await hers.locator('#chatInvite').click();
  await hers.locator('#chatInviteTitle').fill('The lease');
  await hers.locator('[data-invite-channel="message"]').click();
  for (const chat of [hers, his]) {
    await chat.locator('.invitation-card > img').scrollIntoViewIfNeeded();
    await expect.poll(() => chat.locator('.invitation-card > img').evaluate((img: HTMLImageElement) => img.naturalWidth)).toBe(1200);
  }
  const answers: unknown[] = [];
  jonas.on('request', (request) => void (request.url().endsWith('/respond') && answers.push(request.postDataJSON().response)));
  await his.getByRole('button', { name: 'Another time' }).click();
  const field = his.getByLabel('The date and time that suit you');
  await field.fill('2031-03-05T09:30');
  expect(answers).toEqual([]);
  await his.getByRole('button', { name: 'Another time' }).click();
  await expect.poll(() => hers.locator('.invitation-status').textContent()).toContain('5 March 2031, 09:30');
  await his.getByRole('button', { name: 'Decline' }).click();
  for (const chat of [hers, his]) {
    await expect.poll(() => chat.locator('.invitation-status').textContent()).toBe('Declined');
    await expect.poll(() => chat.locator('.invitation-card').getByRole('button', { name: 'Join' }).count()).toBe(0);
  }
  expect(answers).toEqual(['change', 'reject']);
});
