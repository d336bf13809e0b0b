import type { AnimationItem } from 'lottie-web';
import { type ComponentType, useContext, useEffect, useRef, useState } from 'react';
import { Animated, View } from 'react-native';
import * as Kit from '..';
import { HalcyonText as Text } from '../text';
import type { HintAnimation } from '../theme/lottie';
import { controlPages } from './controls';
import { Group, long, nothing, Page, screen } from './frame';
import { HintPictures } from './hints';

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

const Behind = controlPages.rows!;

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
  return <Behind />;
}
function LongAlert() {
  useEffect(() => {
    Kit.showAlert('Sign out of all accounts?', undefined, [
      { text: 'Sign out of this account only', style: 'destructive' },
      { text: 'Sign out of all accounts', style: 'destructive' },
      { text: 'Cancel', style: 'cancel' },
    ]);
  }, []);
  return <Behind />;
}
function Toasts() {
  useEffect(() => {
    Kit.showToast({
      data: <Kit.SimpleToastContentBTagged text={`Moved to <b>${long}</b>`} lines={2} />,
      position: 'bottom',
    });
    Kit.showSpinner('Importing…');
  }, []);
  return <Behind />;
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
  return <div ref={place} style={{ width: 110, height: 190 }} />;
}
function Films() {
  const { theme } = useContext(Kit.ThemeContext);
  const { NoteCreation, Navigation, Search } = theme.onboarding.welcomeAnimations;
  const { loadingDust, cookingMagic } = theme.personalizedOnboarding.animations;
  return (
    <Group title="Hints" row>
      <Film source={NoteCreation} />
      <Film source={Navigation} />
      <Film source={Search} />
      <Film source={loadingDust} />
      <Film source={cookingMagic} />
      {Object.entries(theme.myActivity.tokens).map(([name, Token]) => (
        <Token key={name} />
      ))}
    </Group>
  );
}

export const pages: Record<string, ComponentType> = {
  ...controlPages,
  empty: Empty,
  pictures: Pictures,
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
  longList: LongList,
  emptyList: EmptyList,
  choices: Choices,
  hintPictures: HintPictures,
  films: Films,
  swipes: Swipes,
};
