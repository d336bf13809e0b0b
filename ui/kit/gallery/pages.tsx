import type { AnimationItem } from 'lottie-web';
import { type ComponentType, type ReactNode, useContext, useEffect, useRef, useState } from 'react';
import { Animated, ScrollView, View } from 'react-native';
import * as Kit from '..';
import { HalcyonText as Text } from '../text';
import type { HintAnimation } from '../theme/hints';
import { createPages } from './create';
import { HintPictures } from './hints';

const long = 'A very long name of something that somebody once typed and never shortened since';

const labels = { save: 'Save', tour: 'Show me around', beta: 'Beta' };

function Group({ title, children, row }: { title: string; children: ReactNode; row?: boolean }) {
  return (
    <View style={{ paddingTop: 20 }}>
      <Kit.ListSectionHeader title={title} />
      <View
        style={[
          { padding: 16, gap: 12 },
          row && { flexDirection: 'row', flexWrap: 'wrap', alignItems: 'center' },
        ]}
      >
        {children}
      </View>
    </View>
  );
}
const Flush = ({ title, children }: { title: string; children: ReactNode }) => (
  <View style={{ paddingTop: 20 }}>
    <Kit.ListSectionHeader title={title} />
    {children}
  </View>
);
const Page = ({ children }: { children: ReactNode }) => (
  <ScrollView style={{ flex: 1 }}>{children}</ScrollView>
);

function Bar({ options, right }: { options: Kit.HeaderOptions; right?: ReactNode }) {
  return (
    <View style={[{ flexDirection: 'row', alignItems: 'center', height: 56 }, options.headerStyle]}>
      {options.headerBackground}
      <View>{options.headerLeft?.({ title: null })}</View>
      {options.headerTitle ?? <View style={{ flex: 1 }} />}
      <View>{right ?? options.headerRight?.()}</View>
    </View>
  );
}
const screen = (params: Kit.RouteParams): Kit.Navigation =>
  ({
    state: { routeName: 'Gallery', params },
    getParam: (name: string, other: unknown) => params[name] ?? other,
    getParent: () => undefined,
  }) as Kit.Navigation;

function Buttons() {
  const [isOn, setIsOn] = useState(true);
  return (
    <Page>
      <Group title="Calls to action">
        <Kit.CtaButton text="Continue" />
        <Kit.CtaButton text={long} />
        <Kit.CtaButton text="Not yet" disabled />
        <Kit.CtaButtonSecondary text="Add a filter" />
        <Kit.BasicButton>{labels.save}</Kit.BasicButton>
        <Kit.BasicButtonClear>{labels.tour}</Kit.BasicButtonClear>
        <Kit.CtaCancelButton text="Not now" />
      </Group>
      <Group title="Switches">
        <Kit.LabeledSwitch
          titleText="Reminders"
          bodyText="Show reminders that are due when the app starts"
          isOn={isOn}
          onToggle={setIsOn}
        />
        <Kit.LabeledSwitch titleText="Off" isOn={false} onToggle={() => {}} />
        <Kit.LabeledSwitch titleText="Cannot be changed" isOn disabled onToggle={() => {}} />
      </Group>
      <Group title="Badges" row>
        {[1, 42, 99, 100].map((count) => (
          <Kit.BadgeCount key={count} count={count} />
        ))}
        <Kit.Badge>{labels.beta}</Kit.Badge>
      </Group>
      <Group title="Progress" row>
        {[0, 0.25, 0.75, 1].map((progress) => (
          <View
            key={progress}
            style={{ width: 60, height: 60, alignItems: 'center', justifyContent: 'center' }}
          >
            <Kit.CircularProgressBar progress={progress} size={44} strokeWidth={3} showBackCircle />
          </View>
        ))}
        <View style={{ width: 90, height: 70, alignItems: 'center', justifyContent: 'center' }}>
          <Kit.CircularProgressBar progress={0.6} size={40} strokeWidth={4} showPulse pulseSize={10} />
        </View>
        <Kit.ProgressBar progress={30} width={160} />
        <Kit.ProgressBar progress={100} width={160} />
      </Group>
    </Page>
  );
}

function Headers() {
  const { theme } = useContext(Kit.ThemeContext);
  const plain = screen({ isBackButtonVisible: true });
  return (
    <Page>
      <Bar
        options={Kit.defaultHeaderComponents(plain, { title: 'Notebook settings', theme, showDivider: true })}
        right={
          <Kit.HeaderButtonsContainer extraStyles={{ flexGrow: 0 }}>
            <Kit.SaveButton />
          </Kit.HeaderButtonsContainer>
        }
      />
      <View style={{ height: 12 }} />
      <Bar
        options={Kit.defaultHeaderComponents(plain, { title: long, theme, showDivider: true })}
        right={
          <Kit.HeaderButtonsContainer extraStyles={{ flexGrow: 0 }}>
            <Kit.ShareButton accessibilityLabel="Share" />
            <Kit.OverflowButton accessibilityLabel="More" />
          </Kit.HeaderButtonsContainer>
        }
      />
      <View style={{ height: 12 }} />
      <Bar
        options={{
          ...Kit.defaultHeaderComponents(plain, { title: 'New notebook', theme, showDivider: true }),
          ...Kit.defaultDismissalButton(() => {}),
        }}
        right={
          <Kit.HeaderButtonsContainer extraStyles={{ flexGrow: 0 }}>
            <Kit.DoneButton disabled />
          </Kit.HeaderButtonsContainer>
        }
      />
      <View style={{ height: 12 }} />
      <Bar
        options={Kit.headerWithSubtitleComponents(
          screen({ isBackButtonVisible: true }),
          'Ideas',
          'Shared notebook',
        )}
      />
      <Group title="Large titles">
        <Kit.HeaderLarge title="Notes" itemCount={1234} />
        <Kit.HeaderLarge title="Recipes" icon={Kit.NotebookIcon} itemCount={12} isShortcut />
        <Kit.HeaderLarge title={long} icon={Kit.TagIcon} itemCount={3} isShortcut />
      </Group>
      <Group title="Header buttons" row>
        <Kit.HeaderImageButton image={Kit.SearchIcon} />
        <Kit.HeaderImageButton image={Kit.SearchIcon} highlighted />
        <Kit.HeaderImageButton image={Kit.SearchIcon} disabled />
        <Kit.CancelButton />
        <Kit.DoneButton />
        <Kit.ApplyButton disabled />
      </Group>
    </Page>
  );
}

function Rows() {
  const [isOn, setIsOn] = useState(true);
  const [text, setText] = useState('');
  return (
    <Page>
      <Kit.SettingsHeader text="Developer" />
      <Flush title="Settings">
        <Kit.SettingsRow text="Account" showRightArrow />
        <Kit.SettingsRow text="Default notebook" selectedOption="First notebook" showRightArrow />
        <Kit.SettingsRow text="Default notebook with a long title" selectedOption={long} showRightArrow />
        <Kit.SettingsRow text="Light" isSelected />
        <Kit.SettingsRow text="Dark" />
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
        <Kit.SettingsRow text="Not available" showRightArrow isDisabled />
        <Kit.SettingsRow
          text="Server address"
          inputText={text}
          onInputTextChange={(_, next) => setText(next)}
        />
        <Kit.SettingsRow icon={<Kit.TrashIcon />} text="Trash" showRightArrow showDividerBelow={false} />
      </Flush>
      <Flush title="Sections">
        <Kit.ListSectionHeader
          title="Notebooks"
          actionIcon={Kit.PlusIcon}
          actionText="New notebook"
          onActionPress={() => {}}
          canCreateFolder
        />
        <Kit.ListSectionHeader
          title="Spaces"
          actionIcon={Kit.PlusIcon}
          actionText="New space"
          onActionPress={() => {}}
        />
      </Flush>
      <Flush title="Dropdowns">
        <Kit.DropdownItemBox
          title="What is counted?"
          description="Every note that you wrote in the last seven days, also those in shared notebooks."
          open
        />
        <Kit.DropdownItemBox title="How do I reach a goal?" description="By doing it." />
        <Kit.DropdownItemBox title="Later" description="Nothing yet." disabled />
      </Flush>
    </Page>
  );
}

function Fields() {
  const [tab, setTab] = useState(0);
  const [text, setText] = useState('recipes');
  const tabs = [
    { id: 'a', tabLabel: 'Upcoming', badgeCount: 3 },
    { id: 'b', tabLabel: 'No date' },
    { id: 'c', tabLabel: 'Done', badgeCount: 120 },
  ];
  return (
    <Page>
      <Group title="Search">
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
      </Group>
      <Kit.SearchInputBar
        placeholder="Find a notebook"
        onChangeText={setText}
        elementLabel={text}
        shouldRenderSearchBarMockTouchable
      />
      <Kit.TabComponent
        tabs={tabs}
        defaultSelectedTabId={tab}
        onNavigate={(id) => setTab(tabs.findIndex((entry) => entry.id === id))}
      />
      <View style={{ height: 160, marginTop: 20 }}>
        <Kit.TabViewAnimated
          defaultIndex={0}
          tabMap={Object.fromEntries(
            ['Web clips', 'Images', 'Documents', 'Audio', 'Emails'].map((label) => [
              label,
              { label, content: <Text style={{ padding: 16 }}>{label}</Text> },
            ]),
          )}
        />
      </View>
      <Group title="Texts">
        <Text>Usual size</Text>
        <Text numberOfLines={1}>{`${long}, ${long}`}</Text>
        <Text numberOfLines={2}>{`${long}, ${long}, ${long}`}</Text>
        <Kit.Highlighter
          textToHighlight="Work plan for the workshop"
          searchWords={['work']}
          highlightStyle={Kit.fonts.main.bold}
        />
        <Kit.HighlightBTags textToHighlight="Tap <b>New note</b> to begin." />
        <Kit.FormattedMessage
          text="By going on you accept our <button>terms</button>."
          tags={{
            button: (label) => <Text style={{ textDecorationLine: 'underline' }}>{label}</Text>,
          }}
        />
        <Kit.HalcyonTextInput placeholder="Type here" clearButtonMode="while-editing" />
      </Group>
    </Page>
  );
}

function Empty() {
  const { theme } = useContext(Kit.ThemeContext);
  return (
    <Kit.EmptyStateContainer
      image={theme.emptyStateAssets.emptyNotesSrc()}
      imageAccessibilityLabel="An empty page"
      mainText="Your first note starts here"
      secondaryText="Tap <b>New note</b> to keep an idea, a list or a picture."
      buttonView={<Kit.CtaButton text="New note" style={{ marginTop: 24, minWidth: 200 }} />}
    />
  );
}

function Pictures() {
  const { theme } = useContext(Kit.ThemeContext);
  return (
    <Page>
      <View style={{ flexDirection: 'row', flexWrap: 'wrap', padding: 8 }}>
        {Object.entries(theme.emptyStateAssets).map(([name, Picture]) => (
          <View key={name} style={{ width: '33%', padding: 6 }}>
            <Picture width={110} />
          </View>
        ))}
        <theme.onboarding.welcomeSrc width={110} />
        <theme.onboarding.secondClientUpsell.src width={110} />
      </View>
    </Page>
  );
}

function Icons() {
  const icons = Object.entries(Kit).filter(([name]) => name.endsWith('Icon')) as [
    string,
    Kit.IconComponent,
  ][];
  const { theme } = useContext(Kit.ThemeContext);
  return (
    <Page>
      <View style={{ flexDirection: 'row', flexWrap: 'wrap', padding: 8 }}>
        {icons.map(([name, Icon]) => (
          <View key={name} style={{ width: '16.6%', alignItems: 'center', padding: 8, gap: 4 }}>
            <Icon color={theme.iconTintColor} />
            <Text numberOfLines={1} style={{ fontSize: 10 }}>
              {name.replace('Icon', '')}
            </Text>
          </View>
        ))}
      </View>
    </Page>
  );
}

const sections: Kit.ActionSheetSection[] = [
  {
    key: 'main',
    data: [
      { key: 'share', title: 'Share', image: Kit.ShareIcon, onDismissAfterPress: () => {} },
      { key: 'shortcut', title: 'Add to shortcuts', image: Kit.ShortcutIcon, isSelected: true },
      {
        key: 'sort',
        title: 'Sort by',
        image: Kit.SortIcon,
        selectedOption: () => 'Date updated',
        isDivider: true,
        expandedAreaHeight: () => 150,
        renderExpandedArea: () => (
          <Kit.ActionSheetSublist
            items={[{ key: 'updated' }, { key: 'created' }, { key: 'title' }]}
            titleForRow={(_, key) => `By ${key}`}
            selectedOptions={['updated']}
            onPressRow={() => {}}
          />
        ),
      },
      {
        key: 'view',
        title: 'View',
        image: Kit.GridIcon,
        expandedAreaHeight: () => 96,
        renderExpandedArea: () => (
          <View style={{ flexDirection: 'row', padding: 8 }}>
            <Kit.ActionSheetButton image={Kit.ListIcon} text="List" isSelected />
            <Kit.ActionSheetButton image={Kit.GridIcon} text="Cards" />
          </View>
        ),
      },
      { key: 'move', title: 'Move', image: Kit.MoveIcon, isDisabled: true },
      { key: 'delete', title: 'Move to trash', image: Kit.TrashIcon, isDestructive: true },
    ],
  },
];
const Sheet = () => <Kit.ActionSheet navigation={{ ...screen({ sections }), pop: () => {} }} />;

function Alert() {
  useEffect(() => {
    Kit.showAlert(
      'Delete 12 notes?',
      'They go to the trash of this notebook, where you find them for another thirty days.',
      [
        { text: 'Cancel', style: 'cancel' },
        { text: 'Delete', style: 'destructive' },
      ],
      { cancelable: true },
    );
  }, []);
  return <Rows />;
}
function LongAlert() {
  useEffect(() => {
    Kit.showAlert('Sign out of all accounts?', undefined, [
      { text: 'Sign out of this account only', style: 'destructive' },
      { text: 'Sign out of all accounts', style: 'destructive' },
      { text: 'Cancel', style: 'cancel' },
    ]);
  }, []);
  return <Rows />;
}
function Toasts() {
  useEffect(() => {
    Kit.showToast({
      data: <Kit.SimpleToastContentBTagged text={`Moved to <b>${long}</b>`} lines={2} />,
      position: 'bottom',
    });
    Kit.showSpinner('Importing…');
  }, []);
  return <Rows />;
}
const Tip = () => (
  <Text style={{ color: 'white', width: 220, textAlign: 'left' }}>
    Everything you write is kept here, also without a connection.
  </Text>
);
function Hints() {
  const { showTooltip } = useContext(Kit.TooltipContext);
  const { showOrblet } = useContext(Kit.OrbletContext);
  useEffect(() => {
    showTooltip(Kit.TooltipLocation.NavAllNotes, Tip, { blockingOverlayColor: 'black' });
    showTooltip(Kit.TooltipLocation.SettingsIcon, Tip);
    showOrblet(Kit.OrbletLocation.NewNote);
  }, [showTooltip, showOrblet]);
  return (
    <View style={{ flex: 1, padding: 40, justifyContent: 'space-between' }}>
      <View style={{ height: 44, width: 160 }}>
        <Kit.TooltipAnchor
          tooltipLocation={Kit.TooltipLocation.NavAllNotes}
          position={Kit.TooltipPosition.BottomLeft}
        >
          <Kit.CtaButton text="Notes" />
        </Kit.TooltipAnchor>
      </View>
      <Kit.OrbletAnchor orbletLocation={Kit.OrbletLocation.NewNote} style={{ alignSelf: 'center' }}>
        <Kit.NewNoteIcon />
      </Kit.OrbletAnchor>
      <View style={{ height: 44, width: 160, alignSelf: 'center' }}>
        <Kit.TooltipAnchor
          tooltipLocation={Kit.TooltipLocation.SettingsIcon}
          position={Kit.TooltipPosition.TopCenter}
        >
          <Kit.CtaButton text="Settings" />
        </Kit.TooltipAnchor>
      </View>
    </View>
  );
}
const nothing = () => {};
function FullModal() {
  const { theme } = useContext(Kit.ThemeContext);
  return (
    <Kit.ModalFullScreen2Btn
      visible
      animationType="none"
      imageSrc={theme.onboarding.secondClientUpsell.src}
      headerText="Your notes on every device"
      bodyText="Get the desktop app and go on where you stopped."
      ctaText="Send me a link"
      cancelText="Not now"
      onCtaTap={nothing}
      onCancel={nothing}
    />
  );
}
const PageModal = () => (
  <Kit.ModalFullScreen2BtnTopHeader
    visible
    animationType="none"
    headerText="Keep this device in step"
    ctaText="Turn on"
    ctaSubText="You can change it later"
    cancelText="Not now"
    onCtaTap={nothing}
  >
    <Text>Content</Text>
  </Kit.ModalFullScreen2BtnTopHeader>
);
function CardModal() {
  const { theme } = useContext(Kit.ThemeContext);
  return (
    <Kit.ModalPartialScreen2Btn
      imageSrc={theme.emptyStateAssets.emptyTasksSrc}
      headerText="Tasks live in your notes"
      bodyText="Add one with the button above the keyboard."
      ctaText="Try it"
      cancelText="Later"
      hasCloseButton
      onCtaTap={nothing}
      onCancel={nothing}
    />
  );
}
const Popup = () => (
  <Kit.PopupBase onClose={nothing}>
    <Text>{`${long}. `.repeat(6)}</Text>
  </Kit.PopupBase>
);
const Question = () => (
  <Kit.TextInputModal
    isVisible
    title="Password needed"
    message="This document is protected."
    isPasswordInput
    cancelText="Cancel"
    submitText="Open"
    onSubmitInput={nothing}
    onCloseDialog={nothing}
  />
);
function PermissionsModal() {
  const { theme } = useContext(Kit.ThemeContext);
  return (
    <Kit.FixedContentModalFullScreen1Btn
      visible
      animationType="none"
      headerText="Quilldex works best with these turned on"
      renderContent={() => theme.personalizedOnboarding.permissionsImage({ width: 180 })}
      ctaText="Continue"
      footerText="You can change this later in your device’s settings"
      onCtaTap={nothing}
    />
  );
}
const PlainModal = () => (
  <Kit.HalcyonModal onClose={nothing}>
    <Text style={{ textAlign: 'center' }}>First</Text>
    <Text style={{ textAlign: 'center' }}>Second</Text>
  </Kit.HalcyonModal>
);
const slides = ['One', 'Two', 'Three'].map((label) => (
  <View key={label} style={{ flex: 1, height: 120, alignItems: 'center', justifyContent: 'center' }}>
    <Text>{label}</Text>
  </View>
));
function Panel() {
  const { theme } = useContext(Kit.ThemeContext);
  return (
    <View style={{ flex: 1, justifyContent: 'space-between', backgroundColor: theme.list.dividerColor }}>
      <Kit.SlideCarousel slides={slides} style={{ paddingVertical: 20 }} />
      <View style={{ height: 90 }}>
        <Kit.PulseCircle
          backgroundColor={Kit.Colors.QuilldexGreenLight}
          diameter={90}
          initialDiameter={30}
          duration={1500}
        />
      </View>
      <Kit.DraggableView childHeight={260} maxHeight={600} close={nothing}>
        {({ height }) => (
          <Animated.View style={{ height, padding: 20, backgroundColor: theme.bgPrimaryColor }}>
            <Text>Pull me up</Text>
          </Animated.View>
        )}
      </Kit.DraggableView>
    </View>
  );
}
const Busy = () => <Kit.ActivityIndicatorOverlayBox visible text="Signing in…" modalBehavior={false} />;

function NoteRow({ title }: { title: string }) {
  const { theme } = useContext(Kit.ThemeContext);
  return (
    <View
      style={{
        height: 96,
        paddingHorizontal: 16,
        justifyContent: 'center',
        borderBottomWidth: 1,
        borderBottomColor: theme.list.dividerColor,
      }}
    >
      <Text
        numberOfLines={1}
        style={[Kit.fonts.main.semiBold, { fontSize: 18, color: theme.list.titleColor }]}
      >
        {title}
      </Text>
      <Text numberOfLines={2} style={{ fontSize: 15, color: theme.list.subtitleColor }}>
        {`${long}, ${long}`}
      </Text>
    </View>
  );
}
const renderNote = ({ title }: { title: string }) => <NoteRow title={title} />;

function LongList() {
  const [data] = useState(() => Array.from({ length: 10_000 }, (_, id) => ({ id, title: `Note ${id}` })));
  const refresh = Kit.usePullToRefresh();
  return (
    <Kit.VirtualList
      data={data}
      keyOf={({ id }) => String(id)}
      rowHeight={96}
      refresh={refresh}
      renderItem={renderNote}
    />
  );
}

function EmptyList() {
  const { theme } = useContext(Kit.ThemeContext);
  return (
    <Kit.VirtualList
      data={[]}
      keyOf={String}
      rowHeight={96}
      renderItem={() => null}
      header={<Kit.HeaderLarge title="Notes" />}
      empty={
        <Kit.EmptyStateContent
          image={theme.emptyStateAssets.emptyNotesSrc()}
          mainText="It all begins with notes"
          secondaryText="Tap the <b>+ New note</b> button to create a note"
        />
      }
      contentContainerStyle={{ paddingBottom: 96 }}
    />
  );
}

function Choices() {
  const { theme } = useContext(Kit.ThemeContext);
  return (
    <Page>
      <Kit.NodeLabelTextInput
        nameTextInput=""
        placeholderText="Notebook name"
        icon={Kit.NotebookIcon}
        multiline={false}
        onNameChanged={nothing}
      />
      <Kit.SelectableNoteRow id="a" label="Shopping list" showDivider onPress={nothing} />
      <Kit.SelectableNoteRow id="b" label={long} isSelected showDivider onPress={nothing} />
      <Kit.SelectableNoteRow id="c" label={long} isPinned showDivider onPress={nothing} />
      <Kit.SelectableNoteRow id="d" label="Packing" isPinned isPinnedSelected showDivider onPress={nothing} />
      <Kit.SelectableNoteRow
        id="e"
        label="Found by search"
        noteSearchStr="sea"
        nestingLevel={1}
        onPress={nothing}
      />
      <Kit.ExpandableStackRow id="s" label="Travel" canExpand showDivider onSelectNote={nothing} />
      <Kit.ExpandableNotebookRow
        id="n"
        label={long}
        canExpand
        showDivider
        nestingLevel={1}
        onSelectNote={nothing}
      />
      <Group title="People" row>
        <Kit.ProfileImage />
        <Kit.ProfileImage circleSize={24} />
        <Kit.ProfileImage circleSize={60} />
        <Kit.ExpandCollapseArrow isExpanded={false} />
      </Group>
      <Group title="Loading">
        <Kit.Placeholder Animation={Kit.Fade}>
          <Kit.PlaceholderLine width={60} />
          <Kit.PlaceholderLine />
          <Kit.PlaceholderLine width={80} />
        </Kit.Placeholder>
      </Group>
      <Group title="Flags" row>
        {Object.values(Kit.SyncStatus).map((status) => (
          <View
            key={status}
            style={{ width: 60, height: 60, borderWidth: 1, borderColor: theme.list.dividerColor }}
          >
            <Kit.SyncStatusIndicator status={status} />
          </View>
        ))}
      </Group>
    </Page>
  );
}
const trash = [<Kit.CtaButton key="trash" text="Trash" style={{ width: 90, height: 64, borderRadius: 0 }} />];
const Swipes = () => (
  <Page>
    {[1, 2, 3].map((row) => (
      <Kit.Swipeable key={row} rightButtons={trash} bounceOnMount={row === 2}>
        <SwipedRow id={`Row ${row}`} />
      </Kit.Swipeable>
    ))}
    <View style={{ height: 1200 }} />
  </Page>
);
const SwipedRow = ({ id }: { id: string }) => {
  const { theme } = useContext(Kit.ThemeContext);
  return (
    <Kit.HalcyonBackground color={theme.bgPrimaryColor} style={{ height: 64, padding: 20 }}>
      <Text>{id}</Text>
    </Kit.HalcyonBackground>
  );
};
function Film({ source }: { source: () => HintAnimation }) {
  const place = useRef<HTMLDivElement>(null);
  useEffect(() => {
    let player: AnimationItem | undefined;
    void Promise.all([import('lottie-web/build/player/lottie_light'), source().lottie]).then(
      ([{ default: lottie }, animationData]) => {
        player = lottie.loadAnimation({
          container: place.current!,
          animationData,
          renderer: 'svg',
          loop: true,
        });
      },
    );
    return () => player?.destroy();
  }, [source]);
  return <div ref={place} style={{ width: 180, height: 310 }} />;
}
function Films() {
  const { theme } = useContext(Kit.ThemeContext);
  const { NoteCreation, Navigation, Search } = theme.onboarding.welcomeAnimations;
  return (
    <Group title="Hints" row>
      <Film source={NoteCreation} />
      <Film source={Navigation} />
      <Film source={Search} />
    </Group>
  );
}

export const pages: Record<string, ComponentType> = {
  buttons: Buttons,
  headers: Headers,
  rows: Rows,
  fields: Fields,
  empty: Empty,
  pictures: Pictures,
  icons: Icons,
  sheet: Sheet,
  alert: Alert,
  longAlert: LongAlert,
  toasts: Toasts,
  hints: Hints,
  fullModal: FullModal,
  pageModal: PageModal,
  cardModal: CardModal,
  popup: Popup,
  permissionsModal: PermissionsModal,
  plainModal: PlainModal,
  panel: Panel,
  question: Question,
  busy: Busy,
  longList: LongList,
  emptyList: EmptyList,
  choices: Choices,
  hintPictures: HintPictures,
  films: Films,
  swipes: Swipes,
  ...createPages,
};
