import type { AnimationItem } from 'lottie-web';
import { type ComponentType, type ReactNode, useContext, useEffect, useRef, useState } from 'react';
import { ScrollView, View } from 'react-native';
import * as Kit from '..';
import { HalcyonText as Text } from '../text';
import type { HintAnimation } from '../theme/hints';
import { HintPictures } from './hints';

export const long = 'A very long name of something that somebody once typed and never shortened since';

const labels = { save: 'Save', tour: 'Show me around', beta: 'Beta' };

export function Group({ title, children, row }: { title: string; children: ReactNode; row?: boolean }) {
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
export const Page = ({ children }: { children: ReactNode }) => (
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
export const screen = (params: Kit.RouteParams): Kit.Navigation =>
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

const nothing = () => {};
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
  pageModal: PageModal,
  busy: Busy,
  longList: LongList,
  emptyList: EmptyList,
  hintPictures: HintPictures,
  films: Films,
  swipes: Swipes,
};
