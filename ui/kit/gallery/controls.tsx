/*
 * Shows the controls of the kit in many states, grouped into pages that take no props. Controls
 * that should respond are tied to state inside their page; others get fixed values, with nothing
 * as their callback where one is passed. The text long is put into many controls to show how they
 * cope when the words do not fit. Where a control depends on its surroundings, a context provider
 * or a FakeScreen supplies them for that part of the page. The pages leave through controlPages,
 * whose keys serve as their names.
 */
import { type ComponentType, type ReactNode, useContext, useState } from 'react';
import { View } from 'react-native';
import { I18NTable } from '../../i18n';
import * as Kit from '..';
import { FakeScreen, fakeNavigation } from '../testNavigation';
import { HalcyonText as Text } from '../text';
import { Bar, Flush, Group, long, nothing, Page } from './frame';

const labels = {
  save: 'Save',
  tour: 'Show me around',
  beta: 'Beta',
  usual: 'Usual size',
  terms: 'terms',
  one: 'Notes that you have written',
  fixed: 'Never larger than this',
  selectable: 'Can be selected and copied',
};

/**
 * Stands in for the window's real traits, with both directions compact. The provider that takes it
 * covers one group, so the rest of the Buttons page keeps the traits it had. As a constant it
 * stays the same object on each render, so it does not make the context's consumers render again.
 */
const lowWindow = {
  traitCollection: { isHorizontalSizeCompact: true, isVerticalSizeCompact: true, isExternalKeyboard: false },
};

/**
 * Sets short, overlong and disabled texts side by side for the main buttons. In the clear button
 * that holds only a plus icon there is no text to read out, so the icon's accessibilityLabel has
 * to supply the name; dropping it would leave the button unnamed.
 */
function Buttons() {
  return (
    <Page>
      <Group title="Calls to action">
        <Kit.CtaButton text="Continue" />
        <Kit.CtaButton text={long} />
        <Kit.CtaButton text="Not yet" disabled />
        <Kit.CtaButtonSecondary text="Add a filter" />
        <Kit.CtaButtonSecondary text={long} />
        <Kit.CtaButtonSecondary text="Not yet" disabled />
        <Kit.CtaCancelButton text="Not now" />
      </Group>
      <Group title="In a low window">
        <Kit.TraitCollectionContext.Provider value={lowWindow}>
          <Kit.CtaButton text="Continue" />
          <Kit.CtaButtonSecondary text="Add a filter" />
        </Kit.TraitCollectionContext.Provider>
      </Group>
      <Group title="Plain">
        <Kit.BasicButton>{labels.save}</Kit.BasicButton>
        <Kit.BasicButtonClear>{labels.tour}</Kit.BasicButtonClear>
        <Kit.BasicButtonClear height={60}>{labels.tour}</Kit.BasicButtonClear>
        <Kit.BasicButtonClear>{long}</Kit.BasicButtonClear>
        <Kit.BasicButtonClear>
          <Kit.PlusIcon accessibilityLabel="Add" />
        </Kit.BasicButtonClear>
        <Kit.CloseButton />
      </Group>
    </Page>
  );
}

/**
 * Gives each progress circle a square larger than itself. A circle of 44 in the usual 60 has 8
 * free on each side; the pulsing one of 40 sits in 90 and has 25, as its pulse needs more room.
 */
const Ring = ({ size = 60, children }: { size?: number; children: ReactNode }) => (
  <View style={{ width: size, height: size, alignItems: 'center', justifyContent: 'center' }}>
    {children}
  </View>
);

/**
 * The two progress controls are fed on different scales: the circles get fractions from 0 to 1,
 * the bars get 30 and 100. Passing one kind's value to the other would show the wrong amount. The
 * badge counts include 99 and 100 to show both sides of the step from two digits to three.
 */
function Marks() {
  // Drives the first switch only. The others have a fixed isOn and a callback that does not touch
  // this state, so they keep showing the state they are meant to display.
  const [isOn, setIsOn] = useState(true);
  return (
    <Page>
      <Group title="Switches">
        <Kit.LabeledSwitch
          titleText="Reminders"
          bodyText="Show reminders that are due when the app starts"
          isOn={isOn}
          onToggle={setIsOn}
        />
        <Kit.LabeledSwitch titleText="Off" isOn={false} onToggle={nothing} />
        <Kit.LabeledSwitch titleText={long} isOn={false} onToggle={nothing} />
        <Kit.LabeledSwitch titleText="Cannot be changed" isOn disabled onToggle={nothing} />
        <Kit.LabeledSwitch titleText="Cannot be turned on" isOn={false} disabled onToggle={nothing} />
      </Group>
      <Group title="Badges" row>
        {[1, 42, 99, 100].map((count) => (
          <Kit.BadgeCount key={count} count={count} />
        ))}
        <Kit.Badge>{labels.beta}</Kit.Badge>
      </Group>
      <Group title="Progress" row>
        {[0, 0.25, 0.75, 1].map((progress) => (
          <Ring key={progress}>
            <Kit.CircularProgressBar progress={progress} size={44} strokeWidth={3} showBackCircle />
          </Ring>
        ))}
        <Ring size={90}>
          <Kit.CircularProgressBar
            progress={0.6}
            size={40}
            strokeWidth={4}
            showPulse
            pulseSize={10}
            pulseWaitTime={0}
          />
        </Ring>
        <Ring>
          <Kit.CircularProgressBar
            progress={0}
            size={44}
            strokeWidth={2}
            showBackCircle
            backCircleDashArray="24 12"
            backCircleRotationSpeed={4000}
          />
        </Ring>
        <Kit.ProgressBar progress={30} width={160} />
        <Kit.ProgressBar progress={100} width={160} />
      </Group>
      <Group title="Busy">
        {['Signing in…', long].map((text) => (
          <View key={text} style={{ height: 210 }}>
            <Kit.ActivityIndicatorOverlayBox visible text={text} modalBehavior={false} />
          </View>
        ))}
      </Group>
    </Page>
  );
}

/**
 * Holds the buttons at the right of a sample bar. The flexGrow of 0 asks the container not to take
 * up spare width, which is left to the title.
 */
const Right = ({ children }: { children: ReactNode }) => (
  <Kit.HeaderButtonsContainer extraStyles={{ flexGrow: 0 }}>{children}</Kit.HeaderButtonsContainer>
);

/**
 * Builds the bars by spreading option objects, where the later one wins. For "New notebook" the
 * options of defaultDismissalButton come last and so replace entries of the same name from the
 * default header. The large header with 1234 notes appears twice, the second time under a sync
 * context with shouldShowLimitedSyncUI set, so that the two can be compared.
 */
function Headers() {
  const { theme } = useContext(Kit.ThemeContext);
  // The two navigations differ only in whether a back button is visible. Only the "Account" bar
  // uses this one, as the first screen of a stack would.
  const first = fakeNavigation({ isBackButtonVisible: false });
  const inner = fakeNavigation({ isBackButtonVisible: true });
  // Options common to most bars. It holds no title, so spreading it after a title does not
  // overwrite that title.
  const bar = { theme, showDivider: true };
  // Goes in as headerTitle after the default options, so it takes the place of any title they set.
  // Its bar sits in a FakeScreen with showTopTitle on, unlike the other bars.
  const title = <Kit.HeaderTitleAnimated title="Notes" subtitle="Shared notebook" />;
  return (
    <Page>
      <Bar
        options={Kit.defaultHeaderComponents(inner, { title: 'Notebook settings', ...bar })}
        right={
          <Right>
            <Kit.SaveButton />
          </Right>
        }
      />
      <Bar
        options={Kit.defaultHeaderComponents(inner, { title: long, ...bar })}
        right={
          <Right>
            <Kit.ShareButton accessibilityLabel="Share" />
            <Kit.OverflowButton accessibilityLabel="More" />
          </Right>
        }
      />
      <Bar
        options={{
          ...Kit.defaultHeaderComponents(inner, { title: 'New notebook', ...bar }),
          ...Kit.defaultDismissalButton(nothing),
        }}
        right={
          <Right>
            <Kit.DoneButton disabled />
          </Right>
        }
      />
      <Bar options={Kit.defaultHeaderComponents(first, { title: 'Account', ...bar })} />
      <Bar options={Kit.headerWithSubtitleComponents(inner, 'Ideas', 'Shared notebook')} />
      <FakeScreen params={{ showTopTitle: true }}>
        <Bar options={{ ...Kit.defaultHeaderComponents(inner, bar), headerTitle: title }} />
      </FakeScreen>
      <View style={{ gap: 12, paddingTop: 12 }}>
        <Kit.HeaderLarge title="Notes" itemCount={1234} />
        <Kit.HeaderLarge title="Recipes" icon={Kit.NotebookIcon} itemCount={12} isShortcut />
        <Kit.HeaderLarge title={long} icon={Kit.TagIcon} itemCount={3} isShortcut />
        <Kit.SyncStateContext.Provider value={{ shouldShowLimitedSyncUI: true, syncProgressType: 'None' }}>
          <Kit.HeaderLarge title="Notes" itemCount={1234} />
        </Kit.SyncStateContext.Provider>
      </View>
      <Group title="Header buttons" row>
        <Kit.HeaderImageButton accessibilityLabel="Search" image={Kit.SearchIcon} />
        <Kit.HeaderImageButton accessibilityLabel="Search" image={Kit.SearchIcon} highlighted />
        <Kit.HeaderImageButton accessibilityLabel="Search" image={Kit.SearchIcon} disabled />
        <Kit.HeaderImageButton
          accessibilityLabel="Search"
          image={Kit.SearchIcon}
          tintColor={theme.errorColor}
        />
        <Kit.CancelButton />
        <Kit.ShareButton accessibilityLabel="Share" />
        <Kit.OverflowButton accessibilityLabel="More" />
        <Kit.DoneButton />
        <Kit.RenameButton />
        <Kit.SendButton />
        <Kit.ApplyButton disabled />
        <Kit.SearchCancelButton />
      </Group>
    </Page>
  );
}

/**
 * Covers the kinds of settings row: with an arrow, a chosen value, a mark, a switch, an input or
 * only a subText. "Trash" turns off its lower divider while "Sign out" asks for an upper one, so
 * the line between them belongs to "Sign out" and is not drawn twice.
 */
function Rows() {
  // The row reports a press and not a new value, so the page works out the opposite itself. The
  // other switch rows have no handler and stay as given.
  const [isOn, setIsOn] = useState(true);
  // Feeds the first "Server address" row and takes its new text from the second argument of
  // onInputTextChange; the first argument is ignored. The row below it shows a fixed address.
  const [text, setText] = useState('');
  return (
    <Page>
      <Kit.SettingsHeader text="Developer" />
      <Flush title="Settings">
        <Kit.SettingsRow text="Account" showRightArrow />
        <Kit.SettingsRow text="Default notebook" selectedOption="First notebook" showRightArrow />
        <Kit.SettingsRow text="Default notebook with a long title" selectedOption={long} showRightArrow />
        <Kit.SettingsRow text="Version" selectedOption="1.0" />
        <Kit.SettingsRow text="Light" isSelected />
        <Kit.SettingsRow text="Dark" isSelected={false} />
        <Kit.SettingsRow
          text="Offline notes"
          isSwitch
          isSwitchSelected={isOn}
          onPress={() => setIsOn(!isOn)}
        />
        <Kit.SettingsRow
          text="Use mobile data"
          subText="Attachments are only downloaded on demand while this is off, which saves data but needs a connection"
          isSwitch
          isSwitchSelected
        />
        <Kit.SettingsRow subText="Everything that you write is kept on this device as well." />
        <Kit.SettingsRow text="Not available" showRightArrow isDisabled />
        <Kit.SettingsRow text="Not available" isSwitch isDisabled />
        <Kit.SettingsRow
          text="Server address"
          inputText={text}
          onInputTextChange={(_, next) => setText(next)}
        />
        <Kit.SettingsRow text="Server address" inputText="https://notes.example" />
        <Kit.SettingsRow icon={<Kit.TrashIcon />} text="Trash" showRightArrow showDividerBelow={false} />
        <Kit.SettingsRow
          icon={<Kit.SignOutIcon />}
          text="Sign out"
          showDividerAbove
          showDividerBelow={false}
        />
      </Flush>
      <View style={{ paddingTop: 32, gap: 24 }}>
        <Kit.ListSectionHeader
          title="Notebooks"
          actionIcon={Kit.PlusIcon}
          actionText="New notebook"
          onActionPress={nothing}
          canCreateFolder
        />
        <Kit.ListSectionHeader
          title={long}
          actionIcon={Kit.PlusIcon}
          actionText="New space"
          onActionPress={nothing}
        />
      </View>
      <View style={{ paddingTop: 32 }}>
        <Kit.DropdownItemBox
          title="What is counted?"
          description="Every note that you wrote in the last seven days, also those in shared notebooks."
          open
        />
        <Kit.DropdownItemBox title="How do I reach a goal that is far away?" description="By doing it." />
        <Kit.DropdownItemBox title="Later" description="Nothing yet." disabled />
      </View>
    </Page>
  );
}

/**
 * The middle tab leaves out badgeCount, so tabs with and without a badge stand next to each other.
 * The ids must differ, since Fields looks a tab up by its id.
 */
const tabs = [
  { id: 'a', tabLabel: 'Upcoming', badgeCount: 3 },
  { id: 'b', tabLabel: 'No date' },
  { id: 'c', tabLabel: 'Done', badgeCount: 120 },
];

/**
 * TabComponent reports a tab by id but is told the selected one by position, so the page
 * translates: pressing "Done" reports 'c', findIndex gives 2, and 2 goes back in as
 * defaultSelectedTabId. The second set starts from slice(1), where position 1 is "Done" and no
 * longer "No date". Among the text inputs at the end, the one with clearButtonMode "while-editing"
 * also has autoFocus, because that mode shows the clear button only during editing.
 */
function Fields() {
  const [tab, setTab] = useState(0);
  // Shared by the second search field and, through bar, by both search bars: typing in a bar also
  // changes that field. Cancelling the field sets it to an empty string.
  const [text, setText] = useState('recipes');
  const bar = { onChangeText: setText, placeholder: 'Find a notebook' };
  return (
    <Page>
      <View style={{ padding: 16, gap: 12 }}>
        <View style={{ height: 40 }}>
          <Kit.SearchInput showMagnifyingGlass autoFocus={false} />
        </View>
        <View style={{ height: 40 }}>
          <Kit.SearchInput
            showMagnifyingGlass
            autoFocus={false}
            searchRequest={text}
            showCancelButton
            onCancel={() => setText('')}
            onChangeText={setText}
          />
        </View>
        <View style={{ height: 40 }}>
          <Kit.SearchInput autoFocus={false} searchRequest={long} showCancelButton />
        </View>
      </View>
      <FakeScreen>
        <Kit.SearchInputBar {...bar} shouldRenderSearchBarMockTouchable />
      </FakeScreen>
      <FakeScreen params={{ isSearchBarFocus: true }}>
        <Kit.SearchInputBar {...bar} elementLabel="recipes" style={{ borderBottomWidth: 1 }} />
      </FakeScreen>
      <Kit.TabComponent
        tabs={tabs}
        defaultSelectedTabId={tab}
        onNavigate={(id) => setTab(tabs.findIndex((entry) => entry.id === id))}
      />
      <View style={{ height: 20 }} />
      <Kit.TabComponent
        tabs={tabs.slice(1)}
        defaultSelectedTabId={1}
        onNavigate={nothing}
        marginHorizontal={16}
      />
      <View style={{ height: 160, marginTop: 20 }}>
        <Kit.TabViewAnimated
          defaultIndex={1}
          tabMap={Object.fromEntries(
            ['Web clips', 'Images', 'Documents', 'Audio', 'Emails'].map((label) => [
              label,
              { label, content: <Text style={{ padding: 16 }}>{label}</Text> },
            ]),
          )}
        />
      </View>
      <Group title="Texts to fill in">
        <Kit.HalcyonTextInput placeholder="Type here" />
        <Kit.HalcyonTextInput defaultValue={long} clearButtonMode="while-editing" autoFocus />
        <Kit.HalcyonTextInput defaultValue="secret" secureTextEntry />
        <Kit.HalcyonTextInput defaultValue={`${long}. ${long}.`} multiline />
        <Kit.HalcyonTextInput placeholder="Room for three lines" multiline numberOfLines={3} />
      </Group>
    </Page>
  );
}

/**
 * Serves as the Template of I18nElementWrapper, so its prop has to be called text. Since it is a
 * Text placed inside another Text, it flows with the sentence instead of starting a block of its
 * own.
 */
const Underlined = ({ text }: { text: string }) => (
  <Text style={{ textDecorationLine: 'underline' }}>{text}</Text>
);

/**
 * The long text is joined two or three times so that it overflows its one or two lines and shows
 * how it is cut, by default or with "clip". The highlighter sample contains "work" twice, once
 * with a capital and once inside "workshop", which shows how case and parts of words are treated.
 * In the size and face samples the font size comes after the face in the style array, so it wins
 * if both set one.
 */
function Texts() {
  const { theme } = useContext(Kit.ThemeContext);
  return (
    <Page>
      <Group title="Texts">
        <Text>{labels.usual}</Text>
        <Text numberOfLines={1}>{`${long}, ${long}`}</Text>
        <Text numberOfLines={1} ellipsizeMode="clip">{`${long}, ${long}`}</Text>
        <Text numberOfLines={2}>{`${long}, ${long}, ${long}`}</Text>
        <Text adjustsFontSizeToFit numberOfLines={1} style={{ fontSize: 32 }}>
          {labels.one}
        </Text>
        <Text allowFontScaling={false}>{labels.fixed}</Text>
        <Text selectable selectionColor={theme.primaryColor}>
          {labels.selectable}
        </Text>
        {[12, 14, 16, 18, 20, 24].map((fontSize) => (
          <Text
            key={fontSize}
            style={[Kit.fonts.main.semiBold, { fontSize }]}
          >{`Semi-bold ${fontSize}`}</Text>
        ))}
      </Group>
      <Group title="Faces">
        {Object.entries(Kit.fonts.main).map(([name, face]) => (
          <Text key={name} style={[face, { fontSize: Kit.fonts.md }]}>
            {name}
          </Text>
        ))}
      </Group>
      <Group title="Texts in texts">
        <Kit.Highlighter
          textToHighlight="Work plan for the workshop"
          searchWords={['work']}
          highlightStyle={Kit.fonts.main.bold}
        />
        <Kit.HighlightBTags textToHighlight="Tap <b>New note</b> to begin." />
        <Kit.LocalizedHighlighter
          translationTable={I18NTable.Settings}
          translationKey="withQuilldex"
          translationVariables={{ CHOICE: 2, YEAR: 2019 }}
          keysOfVariablesToHighlight={['YEAR']}
        />
        <Kit.TextWithBoldedPhrase htmlString="Your notes are <strong>on this device</strong> as well." />
        <Kit.FormattedMessage
          text="By going on you accept our <button>terms</button>."
          tags={{
            // The key has to equal the tag's name in the text above. What stands between the
            // button tags, here "terms", arrives as label and is drawn as a pressable word within
            // the sentence.
            button: (label) => (
              <Text onPress={nothing} style={{ color: theme.primaryColor }}>
                {label}
              </Text>
            ),
          }}
        />
        <Text>
          <Kit.I18nElementWrapper i18nString="Read our _terms of service_ first." Template={Underlined} />
        </Text>
      </Group>
    </Page>
  );
}

/**
 * The height of 64 equals that of the rows in Swipes, so the button fills a row from top to
 * bottom; change both together. The element needs a key because it sits in an array. All three
 * rows can use the same array, since an element only describes what each of them mounts.
 */
const trash = [<Kit.CtaButton key="trash" text="Trash" style={{ width: 90, height: 64, borderRadius: 0 }} />];

function Swipes() {
  const { theme } = useContext(Kit.ThemeContext);
  // Counts from 0, while the title adds 1. Both a swipe, through onPageChanged, and the button
  // below write it, which keeps title and carousel in step. From the last page the button goes
  // back to the first: (2 + 1) % 3 is 0. The 3 here and in the title must match the number of
  // labels.
  const [page, setPage] = useState(0);
  return (
    <Page>
      {['Swipe to the left', 'Bounces when it is first shown', long].map((label, row) => (
        <Kit.Swipeable key={label} rightButtons={trash} bounceOnMount={row === 1}>
          <Kit.HalcyonBackground color={theme.bgPrimaryColor} style={{ height: 64, padding: 20 }}>
            <Text numberOfLines={1}>{label}</Text>
          </Kit.HalcyonBackground>
        </Kit.Swipeable>
      ))}
      <Group title={`Page ${page + 1} of 3`}>
        <View style={{ height: 160 }}>
          <Kit.Carousel selectedIndex={page} onPageChanged={setPage}>
            {['One', 'Two', 'Three'].map((label) => (
              <Kit.HalcyonBackground
                key={label}
                color={theme.highlightColor}
                style={{ flex: 1, padding: 20 }}
              >
                <Text>{label}</Text>
              </Kit.HalcyonBackground>
            ))}
          </Kit.Carousel>
        </View>
        <Kit.CtaButtonSecondary text="Next page" onPress={() => setPage((page + 1) % 3)} />
      </Group>
    </Page>
  );
}

function Icons() {
  // Collects the icons by name from all that the kit exports, so a new icon shows up without a
  // change here. The cast is not checked at run time: an export whose name ends in "Icon" but
  // which is no component would fail when drawn.
  const icons = Object.entries(Kit).filter(([name]) => name.endsWith('Icon')) as [
    string,
    Kit.IconComponent,
  ][];
  // Six icons fit in a row, as 6 times 16.6% is 99.6%. At 16.7% the sum would pass 100% and the
  // sixth would wrap.
  return (
    <Page>
      <View style={{ flexDirection: 'row', flexWrap: 'wrap', padding: 8 }}>
        {icons.map(([name, Icon]) => (
          <View key={name} style={{ width: '16.6%', alignItems: 'center', padding: 8, gap: 4 }}>
            <Icon />
            <Text numberOfLines={1} style={{ fontSize: 10 }}>
              {name.replace('Icon', '')}
            </Text>
          </View>
        ))}
      </View>
      <Group title="Sizes" row>
        {[14, 16, 18, 20, 24, 26, 32].map((size) => (
          <Kit.NotebookIcon key={size} size={size} />
        ))}
      </Group>
    </Page>
  );
}

/** What is said of a picture that the gallery draws itself: squares, so that each part can be told from the others. */
const squares = Array.from({ length: 48 }, (_, i) => ({ id: `${i + 1}`, hue: i * 37 }));
/**
 * Eight squares of 100 fill the width of 800, and 48 of them make six rows, exactly 600 high. Hues
 * past 360 go round the circle: square 11 has 370, which is 10. As 37 and 360 share no factor, no
 * two of the 48 hues are equal. The text colour is fixed because these pale grounds do not follow
 * the theme.
 */
const Squares = () => (
  <View style={{ width: 800, height: 600, flexDirection: 'row', flexWrap: 'wrap' }}>
    {squares.map(({ id, hue }) => (
      <View key={id} style={{ width: 100, height: 100, backgroundColor: `hsl(${hue}, 60%, 85%)` }}>
        <Text style={{ color: '#222222' }}>{id}</Text>
      </View>
    ))}
  </View>
);
/**
 * Must agree with the width and height in Squares, since the zooming view and the crop frames are
 * told the size of their content from here.
 */
const picture = { width: 800, height: 600 };

function Zooming() {
  // Both crop frames write to this one text, so it shows the box of whichever reported last.
  const [crop, setCrop] = useState('');
  const frame = { size: picture, accessibilityLabel: 'Frame' };
  // Rounds each number for display only: a box at 10.4, 0 with a size of 500.6 by 320 reads "10,
  // 0, 501, 320". Small moves that round to the same text leave the state equal, and React then
  // has nothing new to show.
  const tell = ({ x, y, width, height }: Kit.Box) =>
    setCrop([x, y, width, height].map(Math.round).join(', '));
  // Shows one frame with a fixed ratio and one with none given. 25 / 16 is 1.5625, so a frame
  // across the full 800 of the picture is 512 high and fits within its 600. String turns the ratio
  // into a key, which also works for undefined.
  return (
    <View style={{ flex: 1, gap: 12 }}>
      <Kit.ZoomableView content={picture} accessibilityLabel="Squares" style={{ height: 220 }}>
        <Squares />
      </Kit.ZoomableView>
      {[25 / 16, undefined].map((aspectRatio) => (
        <View key={String(aspectRatio)} style={{ height: 260 }}>
          <Kit.CropFrame {...frame} aspectRatio={aspectRatio} onChange={tell}>
            <Squares />
          </Kit.CropFrame>
        </View>
      ))}
      <Text>{crop}</Text>
    </View>
  );
}

/**
 * The test takes its cases from these keys, so a page entered here is checked in both themes and
 * one left out is not checked at all.
 */
export const controlPages: Record<string, ComponentType> = {
  buttons: Buttons,
  marks: Marks,
  headers: Headers,
  rows: Rows,
  fields: Fields,
  texts: Texts,
  swipes: Swipes,
  icons: Icons,
  zooming: Zooming,
};
