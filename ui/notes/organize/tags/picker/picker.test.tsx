/*
 * Drives the picker and the naming screen in a browser, with a data layer that writes down each
 * mutation it carries out. Most tests open the picker on a note that has the tag Home, act through
 * roles and visible texts, and then compare the list of mutations or what is on the page. The list
 * tells what was stored, in which order and how often, so it also shows that a new tag is created
 * before Done while the other changes wait for it. A promise passed as "making" holds the creation
 * back, which lets a test press Done in between.
 */
import { expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { ServiceError } from '../../../../../core/errors';
import { SplitViewBarContext } from '../../../../app/split/SplitViewBar';
import { testDataLayer } from '../../../../data/testDataLayer';
import { show, wait } from '../../../../kit/testScreen';
import { Framed } from '../../../testFramed';
import { TagCreation } from '../naming/TagCreation';
import { TagSelection } from './TagSelection';

const entry = { refsCount: 2, indentationLevel: 0, isBusiness: false, isShared: false, isPersonal: true };
const tag = (label: string) => ({ id: label.toLowerCase(), label });
const button = (name: string) => page.getByRole('button', { name, exact: true });
/**
 * The input is found under either role, so the tests don't depend on which one it has.
 */
const field = page.getByRole('textbox').or(page.getByRole('searchbox'));

/** A note with the tag Home, in an account that has three more. */
function account({ canCreateTag = true, making = Promise.resolve(), isFull = false } = {}) {
  const written: string[] = [];
  const tags = ['Garden', 'Home', 'Homework', 'Work'].map(tag);
  // Notes the id if there is one, else the name: "create Baking", but "add work". The answer is
  // the id "new" each time, so "add new" means the tag that was just created.
  const write = (what: string) => (vars: Record<string, unknown>) => {
    written.push([what, vars.tagId ?? vars.tagName].join(' '));
    return { result: 'new' };
  };
  testDataLayer({
    // One has come with somebody else's note.
    AllTagsWithHierarchy: () => [...tags, tag('Homes')].map((each) => ({ ...each, ...entry })),
    TagsAllowed: () => ({ list: tags }),
    Note: () => ({ label: 'Loaf', tags: [tag('Home')], CommandPolicy: { canCreateTag } }),
    me: () => ({ serviceLevel: 'FREE' }),
    Tag: ({ id }) => ({ label: id }),
    TagList: () => ({ list: tags.map((each) => ({ ...each, type: 'Tag' })) }),
    async tagCreate(vars) {
      // Nothing is written until the promise resolves, and nothing at all if it rejects.
      await making;
      return write('create')(vars);
    },
    tagSetName: write('rename'),
    tagAddNote(vars) {
      // Throws before writing, so a refused tag doesn't appear in the list.
      if (isFull) throw new ServiceError('LIMIT_REACHED', 'Note.tagGuids');
      return write('add')(vars);
    },
    tagRemoveNote: write('remove'),
  });
  return written;
}

test('a note gets the chosen tags with Done, once, and a new tag is there before', async () => {
  const written = account();
  const screen = await show(<Framed Content={TagSelection} />, { params: { noteID: 'n' } });
  await page.getByRole('checkbox', { name: /Work/ }).click();
  await button('Clear Home').click();
  // Lower case still matches Garden, so there is nothing to create. Done is gone because a search
  // hides the bar.
  await field.fill('garden');
  await expect.element(page.getByText('Garden')).toBeVisible();
  expect(page.getByText(/Create/).query()).toBeNull();
  expect(button('Done').query()).toBeNull();
  await field.fill('Baking');
  await page.getByText(/Create/).click();
  await expect.element(button('Clear Baking')).toBeVisible();
  // Work is chosen and Home taken off by now, but neither has been stored.
  expect(written).toEqual(['create Baking']);
  await button('Done').dblClick();
  await expect.poll(() => screen.log.includes('pop')).toBe(true);
  // The removal comes before the additions, and the second click of the double click adds nothing.
  expect(written).toEqual(['create Baking', 'remove home', 'add work', 'add new']);
});

test('the rows stay in their places when the only chosen tag is taken off', async () => {
  account();
  await show(<Framed Content={TagSelection} />, { params: { noteID: 'n' } });
  // Measured anew at each call, as the row may have moved.
  const top = () => page.getByRole('checkbox', { name: /Work/ }).element().getBoundingClientRect().top;
  await expect.element(button('Clear Home')).toBeVisible();
  const before = top();
  await button('Clear Home').click();
  await expect.element(button('Clear Home')).not.toBeInTheDocument();
  // Gives a late change of layout time to show; an immediate comparison could pass too early.
  await wait(100);
  expect(top()).toBe(before);
});

test('with real keys, Enter chooses the tag of that name or makes it, and takes none off', async () => {
  const written = account();
  const { device } = await show(<Framed Content={TagSelection} />, { params: { noteID: 'n' } });
  device.state.isExternalKeyboard = true;
  await field.click();
  // Enter empties the field and leaves the focus there, so the next name can be typed without a
  // click.
  await userEvent.keyboard('work{Enter}');
  await expect.element(button('Clear Work')).toBeVisible();
  // Home is on the note from the start. Enter must leave it chosen instead of switching it off.
  await userEvent.keyboard('home{Enter}');
  await expect.element(button('Clear Home')).toBeVisible();
  // A comma keeps the name from being created, and the text stays for the user to correct.
  await userEvent.keyboard('a, b{Enter}');
  await expect.element(field).toHaveValue('a, b');
  await field.fill('Baking');
  await userEvent.keyboard('{Enter}');
  await expect.element(button('Clear Baking')).toBeVisible();
  expect(written).toEqual(['create Baking']);
});

test('whoever chooses more tags than a note may have is told', async () => {
  account({ isFull: true });
  await show(<Framed Content={TagSelection} />, { params: { noteID: 'n' } });
  await page.getByRole('checkbox', { name: /Work/ }).click();
  await button('Done').click();
  await expect.element(page.getByText(/limit/)).toBeVisible();
  await button('OK').click();
});

test('a tag that is still being made when Done is pressed comes to the note, too', async () => {
  // Replaced at once, since the Promise constructor runs its function before it returns.
  let finishMaking = () => {};
  const making = new Promise<void>((resolve) => {
    finishMaking = resolve;
  });
  const written = account({ making });
  await show(<Framed Content={TagSelection} />, { params: { noteID: 'n' } });
  await field.fill('Baking');
  await page.getByText(/Create/).click();
  // The tag has no id yet. The press is kept until the creation is over, and only then are the
  // tags stored.
  await button('Done').click();
  finishMaking();
  await expect.poll(() => written).toEqual(['create Baking', 'add new']);
});

test('when the new tag can’t be made, Done doesn’t close what says so', async () => {
  let refuse = (_: Error) => {};
  const making = new Promise<void>((_, reject) => {
    refuse = reject;
  });
  account({ making });
  const { log } = await show(<Framed Content={TagSelection} />, { params: { noteID: 'n' } });
  await field.fill('Baking');
  await page.getByText(/Create/).click();
  await button('Done').click();
  refuse(new Error('too many tags'));
  await expect.element(page.getByText(/Failed to create the tag/).first()).toBeVisible();
  // The failed creation drops the kept press. Done can be pressed again, and the screen stays open
  // with the message.
  await expect.element(button('Done')).toBeEnabled();
  expect(log).not.toContain('pop');
});

test('a search leaves out what is chosen, unless that is what was looked for', async () => {
  account();
  await show(<Framed Content={TagSelection} />, { params: { noteID: 'n' } });
  await page.getByRole('checkbox', { name: /Garden/ }).click();
  // A result that isn't chosen is a button and a chosen one a ticked checkbox. Exact names keep
  // pills such as "Clear Home" out. Homes should never turn up, as it isn't among the allowed
  // tags.
  const found = () =>
    ['Garden', 'Home', 'Homes', 'Homework', 'Work'].flatMap((name) => {
      const row = page.getByRole('button', { name, exact: true }).query();
      const chosen = page.getByRole('checkbox', { name, exact: true, checked: true }).query();
      return row ? [name] : chosen ? [`${name} (chosen)`] : [];
    });
  // Garden and Home are chosen here. "gar" matches nothing else, so Garden is shown after all.
  for (const [text, rows] of [
    ['hom', ['Homework']],
    ['home', ['Home (chosen)', 'Homework']],
    ['gar', ['Garden (chosen)']],
  ] as const) {
    await field.fill(text);
    await expect.poll(found).toEqual(rows);
  }
  await page.getByRole('checkbox', { name: 'Garden' }).click();
  // Waits until the strip is back; before that, a missing pill for Garden would prove nothing.
  await expect.element(button('Clear Home')).toBeVisible();
  expect(button('Clear Garden').query()).toBeNull();
});

test('a name that no tag may have isn’t offered, and stays with the reason', async () => {
  const written = account();
  await show(<Framed Content={TagSelection} />, { params: { noteID: 'n' } });
  await field.fill('flour, water');
  await expect.element(page.getByRole('alert')).toHaveTextContent(/commas/);
  expect(page.getByText(/Create/).query()).toBeNull();
  await expect.element(field).toHaveValue('flour, water');
  // As a cell of a table is pasted.
  await field.fill('flour\twater');
  // A tab doesn't stand in the way as a comma does: the name is created with a space in its place.
  await page.getByText(/Create/).click();
  await expect.poll(() => written).toEqual(['create flour water']);
});

test('the news of a new tag covers neither its pill nor the field for the next one', async () => {
  account();
  // The context asks for toasts inside the picker, and its setter does nothing, so the flag stays
  // on.
  const picker = (
    <SplitViewBarContext value={{ shouldShowToastInModal: true, setShouldShowToastInModal() {} } as never}>
      <Framed Content={TagSelection} />
    </SplitViewBarContext>
  );
  await show(picker, { params: { noteID: 'n' } });
  await field.fill('Baking');
  await page.getByText(/Create/).click();
  await expect.element(button('Clear Baking')).toBeVisible();
  // The frame of the tests has one too, and comes first.
  const toast = page.getByText(/Tag created/).last();
  const { bottom } = field.element().getBoundingClientRect();
  await expect
    .poll(() => toast.element().getBoundingClientRect().top, { timeout: 1000 })
    .toBeGreaterThan(bottom);
});

test('who may not make tags for a note isn’t offered to', async () => {
  account({ canCreateTag: false });
  await show(<Framed Content={TagSelection} />, { params: { noteID: 'of somebody else' } });
  // Shows that the list has loaded, without which the missing "New tag" would say nothing.
  await expect.element(page.getByRole('checkbox', { name: /Work/ })).toBeVisible();
  expect(page.getByText('New tag').query()).toBeNull();
  const reason = page.getByText('Only the owner');
  expect(reason.query()).toBeNull();
  // Matches no tag, and only an empty list brings up the reason.
  await field.fill('Baking');
  await expect.element(reason).toBeVisible();
});

// " home " is refused because Home exists, whatever the spaces and the case. A rename to "HOME" is
// taken, since the only tag of that name is the one being renamed; "WORK" belongs to another.
test.each([
  ['Create', {}, ['', '  ', 'a, b', ' home '], 'Baking', 'create Baking'],
  ['Rename', { tagID: 'home' }, ['', 'WORK'], 'HOME', 'rename home'],
])(
  '%s: what is no name can’t be taken, and two presses are one',
  async (name, params, refused, taken, saved) => {
    const written = account();
    const screen = await show(<Framed Content={TagCreation} />, { params });
    for (const text of refused) {
      await field.fill(text);
      await expect.element(button(name)).toHaveAttribute('aria-disabled', 'true');
    }
    await field.fill(taken);
    await expect.element(button(name)).not.toHaveAttribute('aria-disabled', 'true');
    await button(name).dblClick();
    await expect.poll(() => screen.log.includes('pop')).toBe(true);
    // For a rename the list holds the id of the tag, not its new name.
    expect(written).toEqual([saved]);
  },
);
