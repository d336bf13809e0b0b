/*
 * Draws the controls in a real browser and checks them by measured boxes, computed styles, focus
 * and calls to mocked handlers. Many tests first call show(null) just to get the fake device, set
 * its font scale, and then render under a FontScaleProvider, so that the first drawing already has
 * that scale. Others use the redraw returned by show to hand new props to a control that is
 * already mounted. Results that come after a timer, an animation or a measurement are polled,
 * while plain expectations stand for what must hold at once. The contrast tests work on the
 * theme's colour table alone and draw nothing.
 */
import { type ReactElement, useContext, useState } from 'react';
import { Pressable, View } from 'react-native';
import { describe, expect, onTestFinished, test, vi } from 'vitest';
import { cdp, page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { testHost } from '../../base/testHost';
import { I18NTable } from '../../i18n';
import {
  Badge,
  BreakableAddress,
  barFontScale,
  CircularProgressBar,
  CtaButton,
  DoneButton,
  defaultHeaderComponents,
  determineNavigatorAffectedByBackButton,
  FontScaleProvider,
  FormattedMessage,
  GrowingIcons,
  HalcyonSwitch,
  HalcyonTextInput,
  HeaderImageButton,
  HeaderLarge,
  HeaderTitle,
  headerShouldShowBackButton,
  LabeledSwitch,
  LocalizedHighlighter,
  type Navigation,
  PlaceholderLine,
  PlusIcon,
  PulseCircle,
  SearchInputBar,
  SettingsRow,
  Swipeable,
  type SwipeableHandle,
  setHost,
  TabComponent,
  TabViewAnimated,
  HalcyonText as Text,
  ThemeContext,
  type ThemeName,
  ThemeProvider,
} from '..';
import { resolveStyles } from '../responsive';
import { fakeNavigation } from '../testNavigation';
import { drag, show, wait } from '../testScreen';
import { table } from '../theme/table';

/**
 * The badge test tells its three badges apart by these texts: the first has to wrap and vanish,
 * the second has to fit, and the third has to stay whether it wraps or not.
 */
const labels = { wrapped: 'two whole lines', free: 'it may wrap', short: 'one' };
/**
 * The match is on the whole text and minds case. With a partial match 'one' would also find
 * "None", and 'Tasks' would also find "about Tasks", and a locator that finds two elements fails
 * when it is used.
 */
const text = (value: string) => page.getByText(value, { exact: true });

describe('texts', () => {
  test.each([
    ['benjamin@example.com', '@example'],
    ['ben@harbour.example', '.example'],
    ['https://www.example.com/shard', 'example.'],
  ])('break %s between its parts, and leave it as it is', async (address, part) => {
    await show(
      <View style={{ width: 100 }}>
        <Text testID="address">
          <BreakableAddress>{address}</BreakableAddress>
        </Text>
      </View>,
    );
    // The address must be made of sibling text nodes, one for each unbroken part, since the lookup
    // below goes through direct children. If no child has exactly the text of the part, selecting
    // its contents throws.
    const drawn = page.getByTestId('address').element();
    expect(drawn.textContent).toBe(address);
    const place = document.createRange();
    place.selectNodeContents([...drawn.childNodes].find(({ textContent }) => textContent === part)!);
    // One rectangle means that the part lies on one line. Together with the next check, that it
    // starts at the left edge of the text, this shows that the line was broken just before the
    // part and not inside it.
    expect(place.getClientRects()).toHaveLength(1);
    expect(place.getBoundingClientRect().left).toBe(drawn.getBoundingClientRect().left);
  });
  test('cut what is too long, and grow with the system', async () => {
    const { device } = await show(null);
    // The scale is set before the provider is rendered, so the sizes below come from the first
    // drawing and don't depend on a later change being noticed.
    device.state.fontScale = 1.5;
    await render(
      <FontScaleProvider>
        <View style={{ width: 100 }}>
          <Text numberOfLines={1} testID="cut">
            {'one two three four five six'}
          </Text>
          <Text numberOfLines={1} ellipsizeMode="clip" testID="clip">
            {'one two three four five six'}
          </Text>
          <Text allowFontScaling={false} testID="fixed">
            {'a'}
            <Text testID="run" style={{ fontSize: 20 }}>
              {'b'}
            </Text>
          </Text>
          <Text adjustsFontSizeToFit numberOfLines={1} testID="fit" style={{ fontSize: 40 }}>
            {'Wide words'}
          </Text>
        </View>
      </FontScaleProvider>,
    );
    const look = (id: string) => getComputedStyle(page.getByTestId(id).element());
    expect([look('cut').textOverflow, look('clip').textOverflow]).toEqual(['ellipsis', 'clip']);
    // The default size of 16 becomes 16 × 1.5 = 24. The fixed text stays at 16, and the run within
    // it stays at 20 although it says nothing about scaling itself: it must take that from the
    // text around it, or it would be 30.
    expect(['cut', 'fixed', 'run'].map((id) => look(id).fontSize)).toEqual(['24px', '16px', '20px']);
    // The box is 100 wide; the one pixel more allows for scrollWidth being rounded to whole
    // numbers. The check on the font size after it makes sure that the text was shrunk to fit and
    // not to next to nothing.
    await expect.poll(() => page.getByTestId('fit').element().scrollWidth).toBeLessThanOrEqual(101);
    expect(Number.parseFloat(look('fit').fontSize)).toBeGreaterThan(10);
  });

  test('shrink into their room also when that is only asked of them later, as by larger type', async () => {
    await show(null);
    const words = (fits: boolean) => (
      <View style={{ width: 100 }}>
        <Text adjustsFontSizeToFit={fits} numberOfLines={1} testID="fit" style={{ fontSize: 40 }}>
          {'Wide words'}
        </Text>
      </View>
    );
    const { rerender } = await render(words(false));
    // The same element goes from not fitting to fitting, so the measuring has to run on an update
    // too. A control that measured only when mounted would stay at its full size here.
    await rerender(words(true));
    await expect.poll(() => page.getByTestId('fit').element().scrollWidth).toBeLessThanOrEqual(101);
  });

  test('have icons beside them that grow, as those of bars do where nothing else is said', async () => {
    const { device } = await show(null);
    device.state.fontScale = 2;
    await render(
      <FontScaleProvider>
        <PlusIcon size={20} accessibilityLabel="anywhere" />
        <GrowingIcons>
          <PlusIcon size={20} accessibilityLabel="in a row" />
        </GrowingIcons>
      </FontScaleProvider>,
    );
    const height = (name: string) => page.getByRole('img', { name }).element().getBoundingClientRect().height;
    // At a font scale of 2 the icon on its own grows by 1.3, from 20 to 26, while the one inside
    // GrowingIcons follows the full scale, from 20 to 40.
    expect([height('anywhere'), height('in a row')]).toEqual([26, 40]);
  });

  test('hand a press on a run to the run alone', async () => {
    const outer = vi.fn();
    const inner = vi.fn();
    await show(
      <FormattedMessage
        text="Accept the <button>terms</button> or <not-yet>not</not-yet>"
        onPress={outer}
        tags={{
          button: (label) => (
            <Text role="link" onPress={inner}>
              {label}
            </Text>
          ),
        }}
      />,
    );
    // The run lies inside a text with its own onPress, so the click would bubble to the outer
    // handler if the run didn't keep it to itself.
    await text('terms').click();
    expect([inner.mock.calls.length, outer.mock.calls.length]).toEqual([1, 0]);
    // The click has left the focus on the link, so Enter reaches it there. It has to count as a
    // press of the run, and again not of the text around it.
    await userEvent.keyboard('{Enter}');
    expect([inner.mock.calls.length, outer.mock.calls.length]).toEqual([2, 0]);
    // There is no entry for not-yet in the tags, yet its content must still be shown as plain
    // text, without the angle brackets.
    await expect.element(text('Accept the terms or not')).toBeVisible();
  });

  test('that are typed can be cleared, submitted when there are any, and grow over several lines', async () => {
    const change = vi.fn();
    const submit = vi.fn();
    await show(
      <>
        <HalcyonTextInput
          accessibilityLabel="name"
          defaultValue="Ideas"
          clearButtonMode="while-editing"
          enablesReturnKeyAutomatically
          blurOnSubmit={false}
          onChangeText={change}
          onSubmitEditing={submit}
        />
        <HalcyonTextInput accessibilityLabel="lines" multiline />
        <HalcyonTextInput placeholder="password" textContentType="password" secureTextEntry />
      </>,
    );
    const name = page.getByRole('textbox', { name: 'name' });
    const lines = page.getByRole('textbox', { name: 'lines' });
    await name.click();
    // Tab has to go from the first field straight to the second, so the Clear button between them
    // may not be a stop for the keyboard.
    await userEvent.keyboard('{Tab}');
    await expect.element(lines).toHaveFocus();
    await name.click();
    // This Enter is the one that counts, since the field still holds "Ideas". The later one comes
    // after the field was cleared and must not submit, which is why submit is expected once after
    // two presses.
    await userEvent.keyboard('{Enter}');
    await page.getByRole('button', { name: 'Clear' }).click();
    expect(change.mock.calls).toEqual([['']]);
    await userEvent.keyboard('{Enter}');
    // Focus has to survive both the press on Clear and the Enter after it, as blurOnSubmit is
    // false.
    await expect.element(name).toHaveFocus();
    expect(submit).toHaveBeenCalledOnce();

    const password = page.getByPlaceholder('password');
    await expect.element(password).toHaveAttribute('autocomplete', 'current-password');
    const height = () => lines.element().getBoundingClientRect().height;
    const single = height();
    await lines.fill('one\ntwo\nthree');
    // A precision of -1 lets the height differ by less than 5 pixels from three single lines,
    // which leaves room for padding that doesn't grow with the lines.
    expect(height()).toBeCloseTo(3 * single, -1);
  });

  test('are as high as their text where fields don’t grow by themselves', async () => {
    // With every CSS.supports query answered by false, the control has to measure its height
    // itself. The style below also switches the browser's own growing off, as otherwise the field
    // could pass without the control doing anything.
    const supports = vi.spyOn(CSS, 'supports').mockReturnValue(false);
    onTestFinished(() => supports.mockRestore());
    const fixed = { fieldSizing: 'fixed' } as object;
    const field = (value: string) => (
      <HalcyonTextInput multiline accessibilityLabel="lines" value={value} style={fixed} />
    );
    const { redraw } = await show(field('one'));
    const element = page.getByRole('textbox', { name: 'lines' }).element();
    const single = element.clientHeight;
    await redraw(field('one, two, three, four'));
    // The longer text still fits on one line at the full width, so the height must not change yet.
    // It is the narrower parent below that makes it wrap into two.
    expect(element.clientHeight).toBe(single);
    // As when the phone is turned.
    element.parentElement!.style.width = '80px';
    // Nothing is redrawn after the parent gets narrower, so the control must notice the new width
    // by itself; that comes a little later, hence the poll.
    await expect.poll(() => element.clientHeight).toBe(2 * single);
    await redraw(field('one'));
    // The way back matters as well: a height measured while the old, larger height is still set on
    // the field would never get smaller.
    expect(element.clientHeight).toBe(single);
  });

  test('emphasise only the chosen values', async () => {
    await show(
      <LocalizedHighlighter
        translationTable={I18NTable.Settings}
        translationKey="withQuilldex"
        translationVariables={{ CHOICE: 2, YEAR: 2019 }}
        keysOfVariablesToHighlight={['YEAR']}
      />,
    );
    await expect.element(text('with Quilldex since Mar 2019')).toBeVisible();
    // The exact lookup finds an element whose whole text is 2019, so the emphasised value has to
    // be a run of its own and not part of a larger bold piece.
    expect(getComputedStyle(text('2019').element()).fontWeight).toBe('700');
  });
});

/**
 * Carries changeTheme out of the component, so that a test can call it directly and look at what
 * it returns. The function here just fills the place until Show has been drawn.
 */
const seen = { changeTheme: (_: ThemeName): string => '' };
function Show() {
  const { theme, isSystemThemeKnown, changeTheme } = useContext(ThemeContext);
  // Set again on each drawing, so that a test calls the function of the latest context and not one
  // from an earlier theme.
  seen.changeTheme = changeTheme;
  return <Text testID="theme">{`${theme.name} ${isSystemThemeKnown}`}</Text>;
}
describe('the theme', () => {
  const shown = () => page.getByTestId('theme').element().textContent;

  test('keeps the stored choice, or follows the device', async () => {
    const device = testHost();
    setHost(device.host);
    await render(
      <ThemeProvider themeName="Dark">
        <Show />
      </ThemeProvider>,
    );
    await expect.poll(shown).toBe('Dark true');
    expect(device.state.background).toBe('#1A1A1A');
    // The answer is the theme that "System" comes to at this moment, Light as the device isn't
    // dark yet. It is returned at once, before the text on the screen has followed.
    expect(seen.changeTheme('System')).toBe('Light');
    await expect.poll(shown).toBe('Light true');
    await expect.poll(() => device.state.background).toBe('#FFFFFF');
    // Having chosen "System" must keep the theme tied to the device, so a change there shows
    // without another call to changeTheme.
    device.setDark(true);
    await expect.poll(shown).toBe('Dark true');
  });

  test.each([
    [true, 'Dark true'],
    [false, 'Light false'],
  ])("without a choice is the device's, if it has one: %s", async (hasSystemTheme, expected) => {
    const device = testHost();
    // The device claims to be dark in both cases. Where it has no system theme that claim must be
    // ignored, which gives "Light false" and not "Dark false".
    Object.assign(device.state, { hasSystemTheme, dark: true });
    setHost(device.host);
    await render(
      <ThemeProvider>
        <Show />
      </ThemeProvider>,
    );
    await expect.poll(shown).toBe(expected);
  });

  /** Texts and the grounds they stand on, by their place in the table. */
  const pairs: [string, string][] = [
    ['textColor', 'bgPrimaryColor'],
    ['primaryColor', 'bgPrimaryColor'],
    ['selectionColor', 'bgPrimaryColor'],
    ['errorColor', 'bgPrimaryColor'],
    ['disabledColor', 'bgPrimaryColor'],
    ['list.subtitleColor', 'list.backgroundColor'],
    ['navbar.titleColor', 'navbar.backgroundColor'],
    ['navbar.subtitleColor', 'navbar.backgroundColor'],
    ['button.ctaButtonTextColor', 'button.ctaButtonBackgroundColorNormal'],
    ['badge.textColor', 'badge.backgroundColor'],
    ['searchInput.placeholderTextColor', 'searchInput.backgroundColor'],
    ['toast.color', 'toast.backgroundColor'],
    ['pill.labelColor', 'pill.backgroundColor'],
    ['pill.invalidRecipientWrapLabelColor', 'pill.invalidRecipientWrapBackgroundColor'],
    ['alert.messageColor', 'alert.backgroundColor'],
    ['primaryColor', 'alert.backgroundColor'],
    ['errorColor', 'alert.backgroundColor'],
    ['actionMenu.subtitleTextColor', 'actionMenu.backgroundColor'],
    ['actionMenu.destructiveTextColor', 'actionMenu.backgroundColor'],
    ['actionMenu.disabledButtonTextColor', 'actionMenu.backgroundColor'],
    ['actionMenu.selectedLineColor', 'actionMenu.buttonHighlightedBackgroundColor'],
    ['notelist.snippetColor', 'notelist.selectedRowColor'],
    ['notelist.dateColor', 'notelist.selectedRowColor'],
    ['notelist.titleColor', 'notelist.searchHighlightColor'],
    ['personalizedOnboarding.tooltip.textColor', 'personalizedOnboarding.tooltip.backgroundColor'],
    ['workChat.messageColor', 'workChat.ownMessageBackgroundColor'],
    ['workChat.messageDateColor', 'workChat.ownMessageBackgroundColor'],
    ['workChat.messageDateColor', 'workChat.otherMessageBackgroundColor'],
    ['workChat.messageDateColor', 'workChat.selectedRowColor'],
    ['myActivity.lockColor', 'bgPrimaryColor'],
    ['myActivity.goalSwitcher.textColor', 'myActivity.componentSelectedBackgroundColor'],
    ...Object.keys(table.gamificationStats.highlightColors).map((name): [string, string] => [
      `gamificationStats.highlightColors.${name}`,
      'gamificationStats.cardBackgroundColor',
    ]),
    ...['editor', 'task', 'scan', 'audio', 'notebook', 'reminder', 'clipper', 'tag'].flatMap((card) =>
      ['descriptionColor', `${card}.accentColor`].map((ink): [string, string] => [
        `homeOnboardingCard.${ink}`,
        `homeOnboardingCard.${card}.backgroundColor`,
      ]),
    ),
  ];
  // The contrast is the lighter luminance over the darker, each with 0.05 added, so the order of
  // the colours doesn't matter. Black and white give 1.05 / 0.05 = 21, and two equal colours give
  // 1. It uses luminance, which is defined after it; that works because it isn't called before the
  // tests run.
  const contrastOf = (...colours: string[]) => {
    const [dark = 0, light = 0] = colours.map(luminance).sort((a, b) => a - b);
    return (light + 0.05) / (dark + 0.05);
  };
  // Takes a colour written as # and six hex digits and reads the pairs at 1, 3 and 5. Each is
  // brought to 0…1 and made linear before weighting, so white gives 1 and black 0. A short form
  // such as #FFF leaves the last pair empty and makes the result NaN; two further digits for
  // opacity would be ignored.
  const luminance = (colour: string) => {
    const [red = 0, green = 0, blue = 0] = [1, 3, 5].map((at) => {
      const value = Number.parseInt(colour.slice(at, at + 2), 16) / 255;
      return value <= 0.03928 ? value / 12.92 : ((value + 0.055) / 1.055) ** 2.4;
    });
    return 0.2126 * red + 0.7152 * green + 0.0722 * blue;
  };
  test('has texts that can be read on their ground', () => {
    // Failures are gathered and compared with an empty list at the end, so one run names all weak
    // pairs together with their contrast and doesn't stop at the first.
    const weak: string[] = [];
    for (const [textAt, groundAt] of pairs)
      for (const half of [0, 1]) {
        // Follows a dotted path through the table: 'list.subtitleColor' reads table.list, then its
        // subtitleColor, and gives a pair with the light colour at 0 and the dark one at 1. A path
        // that doesn't exist throws instead of being skipped.
        const colour = (path: string) =>
          path
            .split('.')
            .reduce((node: unknown, name) => (node as Record<string, unknown>)[name], table) as string[];
        const contrast = contrastOf(colour(textAt)[half]!, colour(groundAt)[half]!);
        // Written as "not at least" and not as "less than", so that a NaN from a colour that can't
        // be read counts as weak too.
        if (!(contrast >= 4.5))
          weak.push(`${textAt} on ${groundAt} (${half ? 'dark' : 'light'}): ${contrast.toFixed(2)}`);
      }
    expect(weak).toEqual([]);
  });
  test.each([0, 1])('has names of passed events that can be read, though they fade: %i', (half) => {
    const { eventTileTextColor, eventTilePassedOpacity } = table.calendar;
    const [text, ground] = [eventTileTextColor[half]!, table.rootBackgroundColor[half]!];
    // Works out the colour the eye sees when the text is drawn at the reduced opacity over the
    // ground, channel by channel. Ink 0 on paper 255 at an opacity of 0.5 gives 127.5, rounded to
    // 128 and written as 80.
    const faded = [1, 3, 5].map((at) => {
      const [ink, paper] = [text, ground].map((colour) => Number.parseInt(colour.slice(at, at + 2), 16));
      const mixed = ink! * eventTilePassedOpacity[half]! + paper! * (1 - eventTilePassedOpacity[half]!);
      // A channel below 16 has one hex digit, and without the padding the pairs after it would be
      // read from the wrong places.
      return Math.round(mixed).toString(16).padStart(2, '0');
    });
    expect(contrastOf(`#${faded.join('')}`, ground)).toBeGreaterThan(4.5);
  });
});

test.each([
  ['phone', true, false, 1, 'a'],
  ['phone on its side', true, true, 1, 'a'],
  ['tablet', false, false, 2, undefined],
])('styles follow the size class: %s', (_, x, y, width, color) => {
  const styles = {
    box: { width: { compactAny: 1, regularXRegularY: 2 }, color: { compactX: 'a' }, margin: 3 },
  };
  // The second and third value of a case say whether the width and the height are compact. A
  // compact width matches both compactAny and compactX; with neither compact, regularXRegularY
  // gives the width of 2 and the colour has no match.
  const traits = { isHorizontalSizeCompact: x, isVerticalSizeCompact: y, isExternalKeyboard: false };
  // margin has no variants and must come through as it is. toEqual treats a key that is undefined
  // like one that is absent, so it doesn't matter which of the two an unmatched colour becomes.
  expect(resolveStyles(styles, traits).box).toEqual({ width, margin: 3, ...(color && { color }) });
});

describe('headers', () => {
  // A navigator as its screens see it: its state names the current route and its place in the
  // stack, where 0 is the first screen. Leaving out the parent makes it the top one.
  const stack = (routeName: string, index: number, parent?: Navigation): Navigation => ({
    ...fakeNavigation(),
    state: { routeName, index },
    getParent: () => parent,
  });
  const screenIn = (parent: Navigation | undefined, params = {}): Navigation => ({
    ...fakeNavigation(params),
    getParent: () => parent,
  });
  // The button is there by default, even on the first screen. isBackButtonVisible: false takes it
  // away only at index 0; at index 2 there is something to go back to, and the button stays.
  test.each([
    ['the first screen, opened without a word', screenIn(stack('Stack', 0)), true],
    ['the first screen, told not to', screenIn(stack('Stack', 0), { isBackButtonVisible: false }), false],
    ['the third screen, told not to', screenIn(stack('Stack', 2), { isBackButtonVisible: false }), true],
  ])('show a back button: %s', (_, navigation, expected) => {
    expect(headerShouldShowBackButton(navigation)).toBe(expected);
  });
  test('pop the navigator that is named, or the top one', () => {
    const root = stack('Root', 1);
    const screen = screenIn(stack('Inner', 0, root));
    // Without a name the nearest navigator is chosen. With one the search climbs through the
    // parents, and when it finds no match it ends at the top, so 'Nowhere' gives Root.
    const popped = (name?: string) => determineNavigatorAffectedByBackButton(screen, name).state.routeName;
    expect([popped(), popped('Root'), popped('Nowhere')]).toEqual(['Inner', 'Root', 'Root']);
    expect(defaultHeaderComponents(screen).headerTitle).toBeUndefined();
  });
  test('act on the first of two taps, and count with separators', async () => {
    const done = vi.fn();
    await show(
      <>
        <DoneButton onPress={done} />
        <HeaderLarge title="Notes" itemCount={1234} />
        <HeaderLarge title="None" itemCount={0} />
      </>,
    );
    // A double click sends two clicks in quick succession, of which the button may pass on just
    // the first, or a screen could be closed twice.
    await text('Done').dblClick();
    expect(done).toHaveBeenCalledOnce();
    await expect.element(text('Notes (1,234)')).toBeVisible();
    // A count of 0 adds nothing to the title: the exact lookup would not find "None (0)".
    await expect.element(text('None')).toBeVisible();
  });

  test.each([1, 2])(
    'a large title is level with the buttons of the bar over it, at type size %i',
    async (scale) => {
      const { device, redraw } = await show(null);
      device.state.fontScale = scale;
      await redraw(
        <FontScaleProvider>
          <View testID="screen">
            <HeaderLarge title="Notes" isBesideButtons />
          </View>
        </FontScaleProvider>,
      );
      const title = text('Notes').element().getBoundingClientRect();
      const screen = page.getByTestId('screen').element().parentElement!.getBoundingClientRect();
      // The middle of the title has to be 28 pixels below the top at either scale, so the space
      // over it must shrink by half of what the title gains in height. A title 34 high would start
      // at 11, one 40 high at 8.
      expect(title.top + title.height / 2 - screen.top).toBe(28);
    },
  );

  test('a title of two lines stays within its bar, also in large type', async () => {
    const { device, redraw } = await show(null);
    device.state.fontScale = 2;
    const title = 'The history of the harbour library, second part';
    await redraw(
      <FontScaleProvider>
        <View style={{ width: 300 }}>
          <HeaderTitle title={title} />
        </View>
      </FontScaleProvider>,
    );
    // The lookup is by the whole title, so the text is still complete in the page, and 56 is the
    // height it may take on two lines although the font scale is 2.
    await expect.poll(() => text(title).element().clientHeight).toBe(56);
  });
});

test('a row with a field is no button', async () => {
  const change = vi.fn();
  const { redraw } = await show(
    <SettingsRow id="server" text="Address" inputText="" onInputTextChange={change} />,
  );
  await page.getByRole('textbox').fill('a');
  // The row passes its id along with the text, so that one handler can serve several rows.
  expect(change).toHaveBeenLastCalledWith('server', 'a');
  expect(page.getByRole('button').query()).toBeNull();
  await redraw(<SettingsRow text="Address" inputText="" isDisabled />);
  await expect.element(page.getByRole('textbox')).toHaveAttribute('readonly');
});

test('a switch shows what its owner says; in a row the row takes the press', async () => {
  const toggle = vi.fn();
  const press = vi.fn();
  await show(
    <>
      <LabeledSwitch titleText="Alone" isOn={false} onToggle={toggle} />
      <SettingsRow id="row" text="In a row" isSwitch isSwitchSelected={false} onPress={press} />
      <SettingsRow id="off" text="Disabled" isSwitch isDisabled onPress={press} />
    </>,
  );
  const alone = page.getByRole('switch', { name: 'Alone' });
  await alone.click();
  expect(toggle).toHaveBeenCalledWith(true);
  // The press has been reported, but isOn is still false, and the switch must not turn itself on
  // ahead of its owner.
  await expect.element(alone).not.toBeChecked();
  await text('In a row').click();
  // Forced, as the click would otherwise wait for the disabled row to become enabled and run into
  // the time limit.
  await text('Disabled').click({ force: true });
  // One call in all: the press on "In a row" isn't reported twice, by the row and by its switch,
  // and the disabled row reports nothing.
  expect(press.mock.calls).toEqual([['row']]);
  (page.getByRole('switch', { name: 'In a row' }).element() as HTMLElement).focus();
  await userEvent.keyboard('{Tab}');
  // If a row hides its inner switch from screen readers, the keyboard must not be able to land on
  // it, or the focus would be on something that is never announced.
  expect(document.querySelector('[aria-hidden=true] :focus')).toBeNull();
});

test.each([1, 2])('a badge hides when its text wraps, with texts %i times as large', async (fontScale) => {
  const { device } = await show(null);
  device.state.fontScale = fontScale;
  await render(
    <FontScaleProvider>
      <View style={{ width: 60 * fontScale }}>
        <Badge contentStyle={{ fontSize: 12 }}>{labels.wrapped}</Badge>
        <Badge contentStyle={{ fontSize: 10 }}>{labels.short}</Badge>
        <Badge>{labels.free}</Badge>
      </View>
    </FontScaleProvider>,
  );
  // The first and second badge set a font size in contentStyle, the third doesn't and must stay
  // visible even if its words take more than one line.
  await expect.poll(() => text('two whole lines').query()).toBeNull();
  await expect.element(text('one')).toBeVisible();
  await expect.element(text('it may wrap')).toBeVisible();
});

test('the icon of a row grows with its text, that of a bar as little as its title, in a button that keeps its size', async () => {
  const { device } = await show(null);
  device.state.fontScale = 2;
  await render(
    <FontScaleProvider>
      <SettingsRow icon={<PlusIcon accessibilityLabel="In a row" />} text="Row" />
      <HeaderImageButton image={PlusIcon} accessibilityLabel="In a bar" />
    </FontScaleProvider>,
  );
  const widthOf = (element: Element) => element.getBoundingClientRect().width;
  // In a row the icon takes the full scale, 24 × 2 = 48. In a bar it grows by barFontScale
  // instead, and the button around it has to keep its 44 pixels, so that the bar's layout doesn't
  // shift.
  expect(widthOf(page.getByRole('img', { name: 'In a row' }).element())).toBe(48);
  const inBar = page.getByRole('button', { name: 'In a bar' }).element();
  expect(widthOf(inBar.querySelector('svg')!)).toBeCloseTo(24 * barFontScale, 1);
  expect(widthOf(inBar)).toBe(44);
});

test('a switch and the grey lines of what is to come grow with the type, a switch no higher than a line of it', async () => {
  const { device } = await show(null);
  device.state.fontScale = 2;
  await render(
    <FontScaleProvider>
      <View testID="narrow" style={{ width: 264 }}>
        <LabeledSwitch titleText="Alone" bodyText={'Words '.repeat(9)} isOn onToggle={() => {}} />
      </View>
      <View testID="to come">
        <PlaceholderLine />
      </View>
    </FontScaleProvider>,
  );
  const box = (element: Element) => element.getBoundingClientRect();
  const track = page.getByRole('switch').element().firstElementChild!;
  // The type is twice as large, but the switch isn't: the gap of 4.5 at the end of the track is
  // 1.5 times the 3 found in the right-to-left test, which sets no scale.
  expect([box(track).width, box(track).height]).toEqual([69, 42]);
  // The long text has to wrap and leave the switch its place. If it took its full width, the track
  // would be pushed out of the box or squeezed.
  expect(box(track).right).toBe(box(page.getByTestId('narrow').element()).right);
  // Switched on, its knob is as far from the end as it was from the start.
  await expect.poll(() => box(track).right - box(track.lastElementChild!).right).toBeCloseTo(4.5, 1);
  expect(box(page.getByTestId('to come').element().firstElementChild!).height).toBe(16);
});

test('a ring is drawn over its back circle', async () => {
  const ring = { size: 40, strokeWidth: 8, circleColor: '#FF0000', backCircleColor: '#0000FF' };
  await show(
    <View testID="ring" style={{ width: 50, height: 50 }}>
      <CircularProgressBar progress={1} showBackCircle {...ring} />
    </View>,
  );
  await wait(300);
  const base64 = await page.screenshot({ element: page.getByTestId('ring'), save: false });
  const picture = new Image();
  picture.src = `data:image/png;base64,${base64}`;
  // The size of the picture is 0 until it has been decoded, and both the canvas and the scale
  // below are computed from it.
  await picture.decode();
  const canvas = new OffscreenCanvas(picture.width, picture.height).getContext('2d')!;
  canvas.drawImage(picture, 0, 0);
  // Pixels of the picture for each pixel of the page. On a screen with two of them for one the
  // picture is 100 wide, and the point looked at becomes 50, 18.
  const scale = picture.width / 50;
  // The ring of 40 is centred in the box of 50, so its stroke runs from 5 to 13 at the top and 25,
  // 9 is the middle of it. Pure red there means that the back circle neither covers the ring nor
  // shines through.
  expect([...canvas.getImageData(25 * scale, 9 * scale, 1, 1).data]).toEqual([255, 0, 0, 255]);
});

test.each([
  ['as usual', '', 2],
  ['for whoever wants less motion', 'reduce', 0],
])('what moves without end is left to the browser: %s', async (_, value, count) => {
  const browser = cdp() as unknown as { send(method: string, params: object): Promise<unknown> };
  const prefer = (wanted: string) =>
    browser.send('Emulation.setEmulatedMedia', {
      features: [{ name: 'prefers-reduced-motion', value: wanted }],
    });
  // Set before anything is drawn, so that the controls start out under this preference.
  await prefer(value);
  // The setting belongs to the browser page and not to the test, and would otherwise carry over
  // into the tests that follow. An empty value ends the emulation.
  onTestFinished(() => void prefer(''));
  await show(
    <>
      <CircularProgressBar
        progress={0}
        size={40}
        strokeWidth={2}
        showBackCircle
        backCircleRotationSpeed={9000}
      />
      <PulseCircle backgroundColor="#FF0000" initialDiameter={20} diameter={40} delay={100} duration={900} />
    </>,
  );
  // The browser lists just the animations it runs itself; movement made by a script frame by frame
  // would not appear. So a count of 2 shows that both the turning circle and the pulse are left to
  // it. Animations that come to an end are filtered out.
  const endless = document
    .getAnimations()
    .filter(({ effect }) => effect?.getTiming().iterations === Infinity);
  expect(endless.length).toBe(count);
});

/**
 * An owner that hands each reported text back as the label. This closes the circle in which a
 * trimmed report could overwrite what is being typed.
 */
function Filter({ onChange }: { onChange: (text: string) => void }) {
  const [filter, setFilter] = useState('');
  return (
    <SearchInputBar
      elementLabel={filter}
      shouldRenderSearchBarMockTouchable
      onChangeText={(next) => {
        setFilter(next);
        onChange(next);
      }}
    />
  );
}
test('the search bar reports late and trimmed, but shows what is typed', async () => {
  const change = vi.fn();
  const { log } = await show(<Filter onChange={change} />);
  // Until it is touched the bar has no real input, only something with the role of a search box.
  // The press on that must bring the input and give it the focus.
  expect(document.querySelector('input')).toBeNull();
  await page.getByRole('searchbox').click();
  const field = () => document.querySelector('input') as HTMLInputElement;
  await expect.poll(() => document.activeElement === field()).toBe(true);
  let typedAt = 0;
  field().addEventListener('input', () => {
    // Keeps the time of the first input event, as later ones find a value that is already set. The
    // mock below measures from there that the report was held back for more than 250 ms.
    typedAt ||= performance.now();
  });
  change.mockImplementation(() => {
    expect(performance.now() - typedAt).toBeGreaterThan(250);
  });
  await page.elementLocator(field()).fill(' two words ');
  await expect.poll(() => change.mock.calls).toEqual([['two words']]);
  // By now the owner has sent back "two words" without the spaces. The field must not take that
  // over, or a space typed between two words would vanish under the user's hands.
  expect(field().value).toBe(' two words ');
  await page.getByRole('button', { name: 'Clear' }).click();
  expect([field().value, document.activeElement === field()]).toEqual(['', true]);
  // Not polled: clearing has to be reported at once, without the delay that typing has.
  expect(change).toHaveBeenLastCalledWith('');
  await text('Cancel').click();
  expect(change).toHaveBeenLastCalledWith('');
  expect(log.at(-1)).toBe('{"isSearchBarFocus":false}');
});

test.each([
  ['an older text', false],
  ['an older text, though it has heard the latest', true],
])('what is typed stays when the owner comes late with %s', async (_, hasHeard) => {
  const change = vi.fn();
  const bar = (label: string) => <SearchInputBar elementLabel={label} onChangeText={change} />;
  const { redraw } = await show(bar(''));
  const field = page.getByRole('textbox');
  await field.fill('ab');
  await expect.poll(() => change.mock.calls).toEqual([['ab']]);
  // The owner still has only "ab" when this is typed. In the first case the report of "abc" is
  // still to come when the owner's "ab" arrives, in the second it has already been made.
  await field.fill('abc');
  if (hasHeard) await expect.poll(() => change.mock.lastCall).toEqual(['abc']);
  // "ab" is an echo of an earlier report and so must not replace the newer text. "saved search"
  // below was never reported, so it is the owner's own wish and has to be shown.
  await redraw(bar('ab'));
  await expect.element(field).toHaveValue('abc');
  await redraw(bar('saved search'));
  await expect.element(field).toHaveValue('saved search');
});

test('the label of a tab is in its middle, and makes room for a badge that needs it', async () => {
  const tabs = ['No', 'Overdue'].map((tabLabel) => ({
    id: tabLabel,
    tabLabel,
    badgeCount: 120,
  }));
  await show(
    <View style={{ width: 240 }}>
      <TabComponent tabs={tabs} defaultSelectedTabId={0} onNavigate={() => {}} />
    </View>,
  );
  const place = (element: Element) => element.getBoundingClientRect();
  const [short, long] = page.getByRole('tab').elements().map(place);
  // Both counts are 120 and are shown as 99+, so this finds one badge for each tab, in the order
  // of the tabs.
  const [first, second] = text('99+').elements().map(place);
  const label = place(text('No').element());
  // The space left and right of the label is the same to within half a pixel, so the badge of a
  // short label must not push it off the middle.
  expect(label.left - short!.left).toBeCloseTo(short!.right - label.right, 0);
  expect([first!.right <= short!.right, second!.right <= long!.right]).toEqual([true, true]);
});

test('tabs are equally wide, unless a name needs more', async () => {
  const draw = (names: string[]) => (
    <View style={{ width: 300 }}>
      <TabComponent
        tabs={names.map((tabLabel) => ({ id: tabLabel, tabLabel }))}
        defaultSelectedTabId={0}
        onNavigate={() => {}}
      />
    </View>
  );
  const widths = () =>
    page
      .getByRole('tab')
      .elements()
      .map((tab) => tab.getBoundingClientRect().width);
  const { redraw } = await show(draw(['All', 'Reminders']));
  expect(widths()).toEqual([150, 150]);
  const long = 'All that is still to come';
  await redraw(draw(['All', long]));
  await expect.poll(() => widths()[1]).toBeGreaterThan(150);
  const name = text(long).element();
  // When the scroll width is no larger than the visible width, nothing of the name is cut off, so
  // the tab has really grown to the size of its text.
  expect(name.scrollWidth).toBe(name.clientWidth);
});

test('tabs follow the navigator, and report every press', async () => {
  const navigate = vi.fn();
  const tabs = ['a', 'b', 'c'].map((id) => ({ id, tabLabel: id, badgeCount: 0 }));
  const { redraw } = await show(<TabComponent tabs={tabs} defaultSelectedTabId={1} onNavigate={navigate} />);
  const selected = () => page.getByRole('tab', { selected: true }).element().textContent;
  // The selected tab is given by its index in the list and not by its id. As the whole text is
  // just "b", the badge count of 0 draws nothing.
  expect(selected()).toBe('b');
  await text('b').click();
  // "b" was selected already; the press is reported all the same, so that an owner can act on it.
  expect(navigate).toHaveBeenCalledWith('b');
  await redraw(<TabComponent tabs={tabs} defaultSelectedTabId={2} onNavigate={navigate} />);
  // In spite of its name, defaultSelectedTabId is followed after the first drawing too, as when
  // the navigator changes the tab by itself.
  await expect.poll(selected).toBe('c');
});

test('a tab is reached from beside its label, as far as its owner says', async () => {
  const tabMap = { a: { label: 'a', content: null }, b: { label: 'b', content: <Text>{'about b'}</Text> } };
  await show(
    <TabViewAnimated
      tabMap={tabMap}
      defaultIndex={0}
      tabStyle={{ marginRight: 40 }}
      tabHitSlop={{ left: 30 }}
    />,
  );
  const { left, top } = page.getByRole('tab', { name: 'b' }).element().getBoundingClientRect();
  const hit = (x: number) =>
    document.elementFromPoint(left + x, top + 20)?.closest('[role=tab]')?.textContent;
  // The tabs are 40 apart and the second reaches 30 to its left. So 25 pixels before it still hits
  // "b", while 35 falls into the gap and hits no tab.
  expect([hit(-25), hit(-35)]).toEqual(['b', undefined]);
});

test('the tab pressed last is shown, with the line under its whole label', async () => {
  const tab = (label: string) => ({ label, content: <Text>{`about ${label}`}</Text> });
  const tabMap = { notes: tab('Notes'), events: tab('All my events'), tasks: tab('Tasks') };
  await show(<TabViewAnimated tabMap={tabMap} defaultIndex={0} />);
  await text('Tasks').click();
  // Pressed right after the first one, while that change may still be running. The later press has
  // to win.
  await text('All my events').click();
  await expect.element(text('about All my events')).toBeVisible();
  await wait(300);
  const label = page.getByRole('tab', { selected: true }).element().getBoundingClientRect();
  // The line is found by the scaleX in its inline style, so it is sized by a transform; its box on
  // the page includes that and can be compared with the tab. The wait above lets it come to rest
  // first.
  const line = document.querySelector('[style*="scaleX"]')!.getBoundingClientRect();
  expect(Math.abs(line.left - label.left)).toBeLessThan(1);
  expect(Math.abs(line.right - label.right)).toBeLessThan(1);
});

test('a row swipes open, stays, and closes when told', async () => {
  const opened = vi.fn();
  const closed = vi.fn();
  const action = vi.fn();
  let handle: SwipeableHandle | undefined;
  const swipeable = (activationDistance: number) => (
    <Swipeable
      onRef={(row) => {
        handle = row;
      }}
      rightButtons={[<CtaButton key="trash" text="Trash" style={{ width: 100 }} />]}
      rightActionActivationDistance={activationDistance}
      onRightActionRelease={action}
      onRightButtonsOpenComplete={opened}
      onRightButtonsCloseComplete={closed}
    >
      <View testID="row" style={{ height: 60, backgroundColor: 'white' }} />
    </Swipeable>
  );
  // An activation distance that no finger can reach: in this part a long swipe can open the row
  // but never set off the action.
  const { redraw } = await show(swipeable(Number.MAX_VALUE));
  const row = page.getByTestId('row').element();
  const left = () => Math.round(row.getBoundingClientRect().left);
  const start = left();
  await drag(row, [
    [0, 20],
    [2, 60],
  ]);
  // The finger went 60 down and just 2 to the side. That is scrolling, and the row must not move
  // with it.
  expect(left()).toBe(start);
  const farLeft = [-12, -40, -90, -160, -300].map((x) => [x, 0] as const);
  await drag(row, farLeft);
  await expect.poll(() => opened.mock.calls.length).toBe(1);
  // The finger went 300 to the left, but the open row rests at 100, the width of its button.
  expect(start - left()).toBe(100);
  handle?.recenter();
  await expect.poll(left).toBe(start);
  await expect.poll(() => closed.mock.calls.length).toBe(1);

  await redraw(swipeable(200));
  // The finger is past the 200 that would set off the action, but the touch is cancelled and not
  // released, as when the system takes it over. The row must go back and the action must not run;
  // the same path with a normal release below does run it.
  await drag(row, farLeft, 16, 'touchcancel');
  await expect.poll(left).toBe(start);
  expect(action).not.toHaveBeenCalled();
  await drag(row, farLeft);
  expect(action).toHaveBeenCalledOnce();
});

test.each([
  ['opens', [-12, -40, -90, -160], 100],
  ['stays as it is after a mere slip', [-12, -14, -14, -14], 0],
])('if the finger lets go before its buttons are drawn, a row %s', async (_, path, opened) => {
  await show(
    <Swipeable rightButtons={[<CtaButton key="trash" text="Trash" style={{ width: 100 }} />]}>
      <View testID="row" style={{ height: 60, backgroundColor: 'white' }} />
    </Swipeable>,
  );
  const row = page.getByTestId('row').element();
  const left = () => Math.round(row.getBoundingClientRect().left);
  const start = left();
  await drag(
    row,
    path.map((x) => [x, 0] as const),
    0,
  );
  // A path that ends at -160 opens the row by the 100 of its button, even though the finger was
  // gone before the button could be measured. One that stops at -14 leaves the row where it was.
  await expect.poll(left).toBe(start - opened);
});

test.each([
  ['opens as soon as they are', [<CtaButton key="trash" text="Trash" style={{ width: 100 }} />], 100],
  ['closes if there are none', [], 0],
])('a row that is swiped before its buttons are known %s', async (_, buttons, opened) => {
  const swipeable = (known: ReactElement[]) => (
    <Swipeable rightButtons={known}>
      <View testID="row" style={{ height: 60, backgroundColor: 'white' }} />
    </Swipeable>
  );
  const { redraw } = await show(swipeable([]));
  const row = page.getByTestId('row').element();
  const left = () => Math.round(row.getBoundingClientRect().left);
  const start = left();
  await drag(
    row,
    [-12, -40, -90, -160].map((x) => [x, 0] as const),
    0,
  );
  // The swipe was made while there were no buttons, so the row must remember that it was asked to
  // open. With a button it now opens by its width; with an empty list it has to settle at the
  // start and not stay half open.
  await redraw(swipeable(buttons));
  await expect.poll(left).toBe(start - opened);
});

test('the right button of a mouse uncovers the buttons of a row, also when they come later, and covers them again', async () => {
  const swipeable = (buttons: ReactElement[]) => (
    <Swipeable rightButtons={buttons}>
      <View testID="row" style={{ height: 60, backgroundColor: 'white' }} />
    </Swipeable>
  );
  const { redraw } = await show(swipeable([]));
  const row = page.getByTestId('row');
  const left = () => Math.round(row.element().getBoundingClientRect().left);
  const start = left();
  // There is nothing to uncover yet; the wish has to be kept until the buttons arrive with the
  // redraw below.
  await row.click({ button: 'right' });
  await redraw(swipeable([<CtaButton key="trash" text="Trash" style={{ width: 100 }} />]));
  await expect.poll(left).toBe(start - 100);
  // The position counts from the row's own left edge, which now lies 100 to the left of where it
  // started. 150 is therefore 50 pixels into the part that can still be seen and hit.
  await row.click({ button: 'right', position: { x: 150, y: 30 } });
  await expect.poll(left).toBe(start);
});

test('a mouse that swipes a row open doesn’t press it', async () => {
  const press = vi.fn();
  await show(
    <Swipeable rightButtons={[<CtaButton key="trash" text="Trash" style={{ width: 100 }} />]}>
      <Pressable testID="row" onPress={press} style={{ height: 60, backgroundColor: 'white' }} />
    </Swipeable>,
  );
  const row = page.getByTestId('row');
  const { left } = row.element().getBoundingClientRect();
  // The mouse goes 190 to the left and is let go over the same row, which the browser follows with
  // a click. That click must not reach the Pressable.
  await row.dropTo(row, { sourcePosition: { x: 250, y: 30 }, targetPosition: { x: 60, y: 30 }, steps: 8 });
  await expect.poll(() => row.element().getBoundingClientRect().left, { timeout: 3000 }).toBe(left - 100);
  expect(press).not.toHaveBeenCalled();
  await row.click({ position: { x: 150, y: 30 } });
  // Only the click that ends a swipe may be held back; the next one is a real press and has to
  // arrive, even with the row open.
  expect(press).toHaveBeenCalledOnce();
});

test('a swipeable row and a switch turn around where texts run to the left', async () => {
  // The direction is set on the whole document, which the other tests share, so it must be put
  // back even if this one fails.
  document.dir = 'rtl';
  onTestFinished(() => {
    document.dir = '';
  });
  const opened = vi.fn();
  await show(
    <View dir="rtl">
      <Swipeable
        rightButtons={[<CtaButton key="trash" text="Trash" style={{ width: 100 }} />]}
        onRightButtonsOpenComplete={opened}
      >
        <View testID="row" style={{ height: 60, backgroundColor: 'white' }} />
      </Swipeable>
      <HalcyonSwitch value />
    </View>,
  );
  const row = page.getByTestId('row').element();
  const { left } = row.getBoundingClientRect();
  await drag(
    row,
    [12, 40, 90, 160, 300].map((x) => [x, 0] as const),
  );
  await expect.poll(() => opened.mock.calls.length).toBe(1);
  // The finger moves to the right here, and the row opens by the same 100 in that direction, with
  // its so-called right buttons uncovered at the left.
  expect(row.getBoundingClientRect().left - left).toBe(100);
  expect(page.getByText('Trash').element().getBoundingClientRect().left).toBeLessThan(left + 100);
  const [track, thumb] = [
    page.getByRole('switch').element().firstElementChild!,
    page.getByRole('switch').element().firstElementChild!.lastElementChild!,
  ];
  // The switch is on, so its thumb is at the end of the track, which is the left side in this
  // direction, about 3 pixels from the edge.
  expect(thumb.getBoundingClientRect().left - track.getBoundingClientRect().left).toBeCloseTo(3, 0);
});
