import { expect, test } from 'vitest';
import { mailboxAt } from '../mail/mailboxes.ts';
import { testPlatform } from '../platform.fixture.ts';

test('a mailbox has its own background, which only its people see and change', async () => {
  const { signedIn, platform } = testPlatform();
  const anna = await signedIn('member@zunt.example');
  const address = '/api/chat-wallpaper';
  const profile = mailboxAt(platform.database, 'member@zunt.example')!.id;
  const put = (change: object) => anna.post(address, { profile, ...change }, {}, 'PUT');
  const photo = 'data:image/jpeg;base64,AAAA';

  expect((await put({ key: 'city-commons' })).body.wallpaper).toMatchObject({ key: 'city-commons', rotating: false, ownPhoto: null });
  expect((await put({ photo })).body.wallpaper).toMatchObject({ key: 'photo', value: photo, ownPhoto: photo });
  expect(await put({ photo: 'data:text/html,<script>' })).toMatchObject({ status: 400 });
  expect(await put({ hideCard: 'nothing' })).toMatchObject({ status: 400, body: { error: 'Choose an offered background.' } });
  expect((await anna.get(`${address}?profile=${profile}`)).body.wallpaper).toMatchObject({ key: 'photo', since: 0 });

  const jonas = await signedIn('second@zunt.example');
  expect(await jonas.get(`${address}?profile=${profile}`)).toMatchObject({ status: 403 });
});
