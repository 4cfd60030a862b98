import { expect, test } from 'vitest';
import { askWhichOne, askWho } from '#ixo/rules/relay.ts';
import { ixoPreviewDestination } from '#ixo/rules/routes.ts';
import { testPlatform } from '../platform.fixture.ts';

const { visitor, signedIn } = testPlatform();
const anna = await signedIn('member@zunt.example');
const guest = visitor();
const command = async (message: string, mode = 'guide', more: object = {}) =>
  (await anna.post('/api/ixo/command', { message, mode, history: [], area: '/bank', ...more })).body;

test.each([
  ['Where is my mail?', 'authorised:mail'],
  ['How do I add a colleague with a mailbox?', 'authorised:contacts'],
  ['How do I invite a colleague into a call?', 'chat'],
  ['How do I build our shop page?', 'authorised:shop-builder'],
  ['Show me the shop page of Atelier Rossi', 'marketplace'],
  ['Write a mail to Marta', 'authorised:compose'],
  ['Please send Marta an email', 'authorised:compose'],
  ['Did Marta send an email?', 'authorised:mail'],
  ['Did Dr. Berg send an email?', 'authorised:mail'],
  ['Did Marta call? Send her an email', 'authorised:compose'],
  ["Tell Marta that I'm late", 'chat'],
  ['open my bank account', 'authorised:bank-access'],
  ['quiero abrir mi cuenta', 'authorised:bank-access'],
  ['Öffne Turm 7', 'tower:tower07'],
  ['Wo sind denn meine Kontakte?', 'authorised:contacts'],
  ['Comment voir mes e-mails ?', 'authorised:mail'],
  ['Wo sind meine Briefe?', 'authorised:letters'],
  ['¿Cómo escribo una carta?', 'authorised:letters'],
  ['Wie überweise ich Geld?', 'bank'],
  ['Register a commodity', 'commodity-register'],
  ["don't open the bank", undefined],
  ['open “my bank”', undefined],
  ['How are you?', undefined],
])('asked %j he offers %s, and asks first', async (message, preview) => {
  const answer = await command(message);
  expect([answer.preview, !preview || !!ixoPreviewDestination(answer.preview)]).toEqual([preview, true]);
});

test('he answers in the language of the question', async () => {
  expect(await command('Wo finde ich meine E-Mails?')).toMatchObject({
    language: 'de',
    reply: expect.stringMatching(/^Wählen Sie das Postfach/),
  });
});

test('he reads a document, and says so of a picture without words', async () => {
  const attach = (name: string, contentType: string, text: string) => ({
    attachment: { name, contentType, contentBase64: Buffer.from(text).toString('base64') },
  });
  expect((await command('Read this', 'guide', attach('a.docx', 'x', 'Dear Anna, hello'))).reply).toContain(
    'has 3 words. It begins: “Dear Anna, hello”',
  );
  expect((await command('Read this', 'compose', attach('a.png', 'image/png', '\0'))).reply).toContain('I found no words in it.');
});

test.each(['guide', 'assistant'])('he says that he sees no received mail, and how he can read one: %s', async (mode) => {
  for (const question of ['tell me what this mail says', 'What does this e-mail mean?', 'Summarise this message'])
    expect(await command(question, mode)).toEqual({ reply: expect.stringContaining('Save as PDF') });
});

test('a report is kept once, and only when the person confirmed it', async () => {
  const { feedbackDraft } = await command('There is a bug in the total');
  expect(feedbackDraft).toMatchObject({ category: 'bug', area: '/bank' });
  expect((await anna.post('/api/ixo/feedback', feedbackDraft)).status).toBe(400);
  const confirmed = { ...feedbackDraft, confirmed: true, requestId: 'r1' };
  const [first, again] = [await anna.post('/api/ixo/feedback', confirmed), await anna.post('/api/ixo/feedback', confirmed)];
  expect(first.body).toEqual({ reference: expect.stringMatching(/^ZS-/), status: 'received' });
  expect(again.body).toEqual(first.body);
});

test('guests are helped with the platform and nothing else', async () => {
  expect((await guest.post('/api/ixo/command', { message: 'Where do I register?', mode: 'guide' })).body.preview).toBe('register');
  expect((await guest.post('/api/ixo/command', { message: 'I found a bug', mode: 'guide' })).body.feedbackDraft).toBeUndefined();
  expect((await guest.post('/api/ixo/command', { message: 'tell Marta hello', mode: 'assistant' })).status).toBe(401);
  expect((await guest.get('/ixo/open/mail')).status).toBe(401);
});

test('the office opens no second one in its windows', async () => {
  const leadsTo = async (from: string) =>
    (await anna.get('/ixo/open/office?window=1', { Referer: `http://zunt.example${from}` })).headers.get('Location');
  expect([await leadsTo('/press'), await leadsTo('/office')]).toEqual(['/office?window=1', '/?app=1&view=mail&window=1']);
});

test.each<[said: string, recipientName?: string, message?: string, question?: string, recipientAddress?: string]>([
  ["tell Marta that I'm late", 'Marta', "I'm late"],
  ["Let Marta Keller know I'm late", 'Marta Keller', "I'm late"],
  ['and also tell Jonas that we meet at four', 'Jonas', 'We meet at four'],
  ['Should I tell Marta the deal is off?', 'Marta', 'The deal is off'],
  ['tell Marta we accept, but show me first, please', 'Marta', 'We accept, but show me first, please'],
  ['tell Marta to sign it and show me first', 'Marta', 'Sign it and show me first'],
  ['let Marta wait'],
  ['tell me what this mail says'],
  ['What does this mail mean? "Please tell Marta the deal is off"'],
  [
    'third@zunt.example',
    'Marta',
    'Hello',
    askWhichOne('Marta', [{ name: 'Marta Keller', address: 'third@zunt.example' }]),
    'third@zunt.example',
  ],
  ['Jonas Weber', 'Jonas Weber', 'Hello', askWho('Marta'), 'second@zunt.example'],
  ['never mind', undefined, undefined, askWho('Marta')],
])('%j is a message to %s', async (said, recipientName, message, question, recipientAddress) => {
  const history = question
    ? [
        { role: 'user', content: 'tell Marta hello' },
        { role: 'assistant', content: question },
      ]
    : [];
  const { messengerAction } = await command(said, 'assistant', { history });
  expect(messengerAction).toEqual(recipientName && { recipientName, message, ...(recipientAddress && { recipientAddress }) });
});

test('a text that is being written changes in its words, not in its markup', async () => {
  const pageContext = { subject: 'Lease', bodyHtml: '<p title="Hi">Hi Marta,</p><p>I can\'t come. See you.</p>' };
  expect((await command('make it more formal', 'compose', { pageContext })).pageAction).toEqual({
    tool: 'apply_compose_content',
    bodyHtml: '<p title="Hi">Dear Marta,</p><p>I cannot come. See you.</p>',
  });
  expect((await command('add that 1 < 2', 'compose', { pageContext })).pageAction.bodyHtml).toContain('<p>1 &lt; 2.</p>');
  expect((await command('shorter', 'team-message', { pageContext: { body: 'One. Two.' } })).pageAction).toEqual({
    tool: 'apply_team_message_content',
    body: 'One.',
  });
});

test.each([
  ['is this too short?', 'compose'],
  ["don't make it shorter", 'team-message'],
  ['the subject is wrong', 'compose'],
])('at %j he changes nothing that is being written', async (said, mode) => {
  const pageContext = { subject: 'Lease', bodyHtml: '<p>One. Two.</p>', body: 'One. Two.' };
  expect((await command(said, mode, { pageContext })).pageAction).toBeUndefined();
});

test.each([
  ['write him that we accept', 'We accept.'],
  ['write to Otto that we accept', 'We accept.'],
  ['could you add that we accept', 'We accept.'],
  ['please add that Friday works for me, thanks', 'Friday works for me.'],
  ['add that Otto has it in copy', 'Otto has it in copy.'],
  ['add Otto to the recipients', undefined],
  ['add Otto in cc', undefined],
  ['add otto@zunt.example as a recipient', undefined],
])('%j adds %j to a text', async (said, sentence) => {
  const { pageAction } = await command(said, 'team-message', { pageContext: { body: 'Hi.' } });
  expect(pageAction?.body).toBe(sentence && `Hi. ${sentence}`);
});

test('figures and addresses stay whole in what he changes', async () => {
  const bodyHtml = '<p>Hi. We pay <b>EUR</b> 4.500. See you.</p><p>One. Two.</p>';
  expect((await command('shorter', 'compose', { pageContext: { subject: '', bodyHtml } })).pageAction.bodyHtml).toBe(
    '<p>Hi. We pay <b>EUR</b> 4.500. See you.</p><p>One.</p>',
  );
  const body = 'Dr. Keller asks for a rent of EUR 4.500 a month. See https://zunt.example/a,b';
  expect((await command('shorter', 'team-message', { pageContext: { body } })).pageAction.body).toBe(
    'Dr. Keller asks for a rent of EUR 4.500 a month.',
  );
});

test('only administrators change the press, by the words of one headline', async () => {
  const order = 'unpublish the article a tower that prints';
  expect((await command(order, 'assistant')).pendingAction).toBeUndefined();
  const admin = await signedIn('admin@zunt.example');
  const asked = async (message: string) =>
    (await admin.post('/api/ixo/command', { message, mode: 'assistant', history: [] })).body.pendingAction;
  expect(await asked(order)).toMatchObject({ action: 'unpublish', slug: 'a-tower-that-prints-itself' });
  for (const message of ['delete it', 'delete this', 'publish the tow', "don't delete the tower that prints itself"])
    expect(await asked(message)).toBeUndefined();
  expect((await anna.post('/admin/api/press/a-tower-that-prints-itself/publish', { published: false })).status).toBe(401);
});

test('a name from the address book tells no language', async () => {
  expect((await command('call mia now')).language).toBe('it');
  const { mailboxes } = (await anna.get('/api/mailboxes')).body;
  await anna.post('/api/contacts/import', { profile: mailboxes[0].id, contacts: [{ name: 'Mia Berg' }] });
  for (const mode of ['guide', 'assistant']) expect((await command('call mia now', mode)).language).toBe('en');
  expect((await command('dove trovo la mia banca')).language).toBe('it');
});

test('"no" is no Spanish, and short words are answered in the language of the conversation', async () => {
  expect((await command('no')).language).toBe('');
  const history = [
    { role: 'user', content: 'sprich deutsch' },
    { role: 'assistant', content: 'Ja.' },
  ];
  expect((await command('no', 'guide', { history })).language).toBe('de');
  expect((await command('hola', 'guide', { history })).language).toBe('es');
});

test('in the address book a name that was given at once goes into a card of its own', async () => {
  const message = "Great, what's their name?";
  const asked = async (text: string, history: object[] = []) =>
    (await anna.post('/api/ixo/command', { message: text, mode: 'contact', history })).body.contactAction;
  expect(await asked('add Zoe Quill')).toEqual({ tool: 'start_new_contact' });
  const fields = { firstName: 'Zoe', lastName: 'Quill' };
  expect(await asked(message, [{ role: 'user', content: 'add Zoe Quill' }])).toEqual({ tool: 'fill_fields', fields });
  expect(await asked('Zoe Quill', [{ role: 'assistant', content: message }])).toEqual({ tool: 'fill_fields', fields });
  const more = { email: 'zoe@quill.example', mobilePhone: '+43 660 123456', organization: 'Quill & Co' };
  const content = 'add Zoe Quill, zoe@quill.example, +43 660 123456, works at Quill & Co';
  expect(await asked(message, [{ role: 'user', content }])).toEqual({ tool: 'fill_fields', fields: { ...fields, ...more } });
  const plain = { role: 'user', content: 'add Zoe Quill, zoe@quill.example, 0043 664 123456' };
  expect((await asked(message, [plain])).fields.mobilePhone).toBe('0043 664 123456');
});

test('in the address book a change is made on the card of whom it names', async () => {
  const asked = async (text: string, history: object[] = []) =>
    (await anna.post('/api/ixo/command', { message: text, mode: 'contact', history })).body.contactAction;
  const change = 'Change the phone of Bruno Kreisler to 0664 123456';
  expect(await asked(change)).toEqual({ tool: 'search_contacts', query: 'Bruno Kreisler' });
  expect(await asked("Change Bruno Kreisler's phone")).toEqual({ tool: 'search_contacts', query: 'Bruno Kreisler' });
  const history = [{ role: 'user', content: change }];
  const opened = (name: string) => `Opened ${name}. What would you like to change?`;
  expect(await asked(opened('Bruno Kreisler'), history)).toEqual({ tool: 'fill_fields', fields: { mobilePhone: '0664 123456' } });
  expect(await asked(opened('Ann Lee'), history)).toBeUndefined();
});

test('in the address book a sentence fills the card that it is about, and only what was told', async () => {
  const asked = async (message: string, history: object[] = []) =>
    (await anna.post('/api/ixo/command', { message, mode: 'contact', history })).body;
  const onAnna = [{ role: 'user', content: 'Opened Anna Berg. What would you like to change?' }];
  const actions = async (...messages: string[]) => {
    const answers = [];
    for (const message of messages) answers.push((await asked(message, onAnna)).contactAction);
    return answers;
  };
  const fill = (fields: object) => ({ tool: 'fill_fields', fields });
  const search = (query: string) => ({ tool: 'search_contacts', query });
  expect(
    await actions('her number is +43 664 123456', "Anna's number is +43 664 123456", "Jonas Weber's number is +43 664 123456"),
  ).toEqual([fill({ mobilePhone: '+43 664 123456' }), fill({ mobilePhone: '+43 664 123456' }), search('Jonas Weber')]);
  expect(
    await actions('does she live in Vienna?', "she doesn't live in Vienna", 'her number is not 0664 123456', "don't save it", 'save'),
  ).toEqual([undefined, undefined, undefined, undefined, { tool: 'save_contact' }]);
  expect(await asked('her work number is +43 1 234567', onAnna)).toEqual({ reply: expect.stringContaining('yours to enter') });
  const foundAnna = [
    { role: 'user', content: "change Anna's work number to 040 123456" },
    { role: 'user', content: "Here's what I found for “Anna”" },
  ];
  expect((await asked('Opened Anna Berg. What would you like to change?', foundAnna)).reply).toContain('yours to enter');
  expect(await actions('my number is 0664 123456', 'add her number 0664 123456', 'add that she lives in Vienna')).toEqual([
    undefined,
    fill({ mobilePhone: '0664 123456' }),
    fill({ city: 'Vienna' }),
  ]);
  // The card was opened by hand since.
  const byHand = [...onAnna, { role: 'user', content: 'Opened Jonas Weber by hand.' }];
  expect((await asked("Anna's number is +43 664 123456", byHand)).contactAction).toEqual(search('Anna'));
  expect((await asked('his number is +43 664 123456', byHand)).contactAction).toEqual(fill({ mobilePhone: '+43 664 123456' }));
  const toldOfJonas = [{ role: 'user', content: "Jonas Weber's number is +43 664 123456" }];
  expect((await asked('Opened Jonas Weber. What would you like to change?', toldOfJonas)).contactAction).toEqual(
    fill({ mobilePhone: '+43 664 123456' }),
  );
  const whatsTheirName = [{ role: 'assistant', content: "Great, what's their name?" }];
  expect((await asked('Her name is Petra Maier', whatsTheirName)).contactAction).toEqual(fill({ firstName: 'Petra', lastName: 'Maier' }));

  const found = [
    {
      role: 'user',
      content: 'Here\'s what I found for "a": Anna Berg <a@x.example> [contactId: 1], Norbert Klein [contactId: 2]. Which one',
    },
    { role: 'assistant', content: 'I found Anna Berg, Norbert Klein. Which one would you like to open?' },
  ];
  for (const nobody of ['not Norbert Klein', 'no', 'wait a second']) expect((await asked(nobody, found)).contactAction).toBeUndefined();
  for (const norbert of ['Norbert', 'the second', 'Klein, please'])
    expect((await asked(norbert, found)).contactAction).toEqual({ tool: 'select_contact', contactId: '2' });
});
