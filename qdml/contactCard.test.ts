/*
 * Checks that contact cards are read correctly and that writing touches nothing but the changed
 * part. One card in foreign markup is read once into `contact`, and the cases spread that object
 * into changed copies. Most expectations compare whole strings, so a single differing byte outside
 * the change fails them. The last test fills the empty card and reads it back.
 */
import { expect, test } from 'vitest';
import { changeContact, emptyCard, readContact, writeContact } from './contactCard';

/** As other programs write it, with what only they know of. */
const card = [
  '<div style="x-quilldex:contact"><div style="height: 100%;"><!-- begin div 1 --><img src="other.png"/>',
  '<div style="x-quilldex:profile-image;"><qd-media hash="aa" type="image/png"/></div>\n',
  '<span style="x-quilldex:display-as;color:#5f5f5f;">Ann &amp; Co</span>',
  '<span style="x-quilldex:contact-title;">&nbsp;</span>',
  '<div><div style="float: left;"><div style="margin: 0;"><div style="x-quilldex:email; -quilldex-editable:email;">',
  '<b class="k">email</b> <div style="x-quilldex:value;"><a href="mailto:ann@x.example">ann@x.example</a></div></div></div></div>',
  '<!--x-quilldex:phones--><div style="word-wrap: break-word;"><i>web</i>',
  '<div style="x-quilldex:value;"><a href="http://x.example">x.example</a></div></div></div>',
  '<div style="x-quilldex:pager;"><div style="x-quilldex:value;">7</div></div>',
  '<div style="x-quilldex:address;"><p><u style="x-quilldex:value;">Low Road</u><br/><u style="x-quilldex:value;">High Road</u></p></div>',
  '<div style="x-quilldex:note-body;"><!--x-quilldex:note-body--></div></div></div>',
].join('');
/**
 * Shared by the tests below and read when the module loads, so no test may change it in place.
 */
const contact = readContact(card);

test('a card is read whole, and stays as it is when nobody changes it', () => {
  // The title is empty because a no-break space counts as whitespace. The web line has no marker
  // of its own, so it is taken for a website. The pager's 7 appears nowhere, as its marker is
  // unknown. Both roads stand in one unlabelled element, hence two entries with an empty type.
  expect(contact).toEqual({
    fullName: 'Ann & Co',
    title: '',
    organization: '',
    phone: [],
    email: [{ type: 'email', value: 'ann@x.example' }],
    website: [{ type: 'web', value: 'x.example' }],
    address: ['Low Road', 'High Road'].map((value) => ({ type: '', value })),
    social: [],
    notes: '',
  });
  expect(writeContact(card, contact)).toBe(card);
});

/**
 * The expected markup is spelled out here, so a change to the styles that `writeLine` uses has to
 * be repeated in these helpers.
 */
const column = (line: string) =>
  `<div style="float: left; clear: left; min-width: 400px;overflow:hidden; _overflow:visible; zoom:1;">${line}</div>`;
const phone = (value: string) =>
  column(
    '<div style="x-quilldex:phone; -quilldex-editable:phone; word-wrap: break-word;"><b>work</b> ' +
      `<span style="x-quilldex:value; color: #6f6f6f;">${value}</span></div>`,
  );
/**
 * There is no `<b>` before the value, because the entry's type is empty.
 */
const road = column(
  '<div style="margin: 0;padding: 0;text-align: left;overflow:hidden; _overflow:visible; zoom:1;margin-bottom:6px;">' +
    '<div style="x-quilldex:address;-quilldex-editable:address;"><div style="x-quilldex:value;">' +
    '<a href="http://maps.google.com/?q=High%20Road">High Road</a></div></div></div>',
);
/**
 * Includes the two wrappers around the email line, since they hold nothing else and are replaced
 * along with it.
 */
const email = card.slice(
  card.indexOf('<div style="float: left;">'),
  card.indexOf('<!--x-quilldex:phones-->'),
);

// Each row gives the change, the piece of the old card that it replaces and the markup expected
// there. The blank email is dropped like a deleted one, so its line gives way to the placeholder.
// The remaining address is written anew, because its old markup also holds the other one.
test.each([
  ['a name', { fullName: 'Ann <Miller>' }, 'Ann &amp; Co', 'Ann &lt;Miller&gt;'],
  ['a title', { title: 'Smith' }, '&nbsp;', 'Smith'],
  ['notes', { notes: 'a\nb ' }, '<!--x-quilldex:note-body-->', 'a<br/>b'],
  [
    'two numbers',
    { phone: ['1', '2'].map((value) => ({ type: 'work', value })) },
    '<!--x-quilldex:phones-->',
    phone('1') + phone('2'),
  ],
  [
    'a second website',
    { website: [{ type: 'web', value: 'y.example' }, ...contact.website] },
    '<div style="word-wrap: break-word;"><i>',
    '<div style="float: left; clear: left; min-width: 400px;overflow:hidden; _overflow:visible; zoom:1;"><div style="word-wrap: break-word;"><b>web</b> <div style="x-quilldex:value; color: #6f6f6f;"><a href="http://y.example">y.example</a></div></div></div><div style="word-wrap: break-word;"><i>',
  ],
  [
    'one address of two that stand together',
    { address: contact.address.slice(1) },
    /<div style="x-quilldex:address;">.*?<\/div>/,
    road,
  ],
  ['no email', { email: [{ type: 'email', value: ' ' }] }, email, '<!--x-quilldex:emails-->'],
  [
    'a company that it has no place for',
    { organization: 'Co' },
    /<\/div>$/,
    '<div style="x-quilldex:contact-org;">Co</div></div>',
  ],
])('%s changes nothing else on the card', (_, change, before, after) => {
  const next = writeContact(card, { ...contact, ...change });
  expect(next).toBe(card.replace(before, after));
  // Reading a written card and writing the result again must be a no-op; otherwise `changeContact`
  // couldn't recognize the card later.
  expect(writeContact(next, readContact(next))).toBe(next);
});

// The columns are the contact thought to be in the note, the text expected first and the name on
// the card after that text.
test.each([
  ['the card that was edited', contact, `<div>a</div>${card.replace('Ann &amp; Co', 'Eve')}`, ''],
  ['the end, when nobody knows that card', { ...contact, fullName: 'Ben' }, `<div>a</div>${card}`, 'Eve'],
  ['the end, when the contact is new', undefined, `<div>a</div>${card}`, 'Eve'],
])('a contact is written into %s', (_, known, start, atEnd) => {
  const eve = { ...contact, fullName: 'Eve' };
  const text = changeContact(`<qd-note><div>a</div>${card}</qd-note>`, eve, known);
  expect(text.startsWith(`<qd-note>${start}`)).toBe(true);
  const rest = text.slice(`<qd-note>${start}`.length);
  // In the first case only the closing tag is left, and markup without a card reads as an empty
  // name.
  expect(readContact(rest).fullName).toBe(atEnd);
  expect(rest.endsWith('</qd-note>')).toBe(true);
});

test('a new card says everything that it was given', () => {
  // Social types use the spelling of `socialNetworks`, since reading gives that back and not the
  // label on the card.
  const full = {
    fullName: 'Ann',
    title: 'Smith',
    organization: 'Iron & Co',
    phone: [{ type: 'Mobile', value: '+46 70 1' }],
    email: [{ type: '', value: 'ann@x.example' }],
    website: [{ type: 'web', value: 'https://x.example/a?b&c' }],
    address: [{ type: 'Home', value: '4 "Low" Road' }],
    social: [
      { type: 'twitter', value: '@ann' },
      { type: 'Linkedin', value: 'linkedin.com/in/ann' },
      { type: 'Facebook', value: 'https://facebook.com/ann' },
    ],
    notes: 'a\n\nb',
  };
  const written = writeContact(emptyCard, full, { hash: 'bb', mime: 'image/jpeg' });
  expect(readContact(written)).toEqual(full);
  expect(written).toContain('hash="bb" type="image/jpeg"/>');
  expect([...written.matchAll(/href="([^"]*)"/g)].map(([, href]) => href)).toEqual([
    'mailto:ann@x.example',
    'http://twitter.com/ann',
    'https://x.example/a?b&amp;c',
    'http://linkedin.com/in/ann',
    'https://facebook.com/ann',
    'http://maps.google.com/?q=4%20%22Low%22%20Road',
  ]);
});
