/*
 * Puts the kit's dialogs, alerts, toasts, tooltips, action sheets and moving parts on gallery
 * pages, open or running as soon as the page appears. Modals, popups and sheets are rendered
 * directly in their visible state, mostly with handlers that do nothing. Alerts, toasts, the
 * spinner, tooltips and the orblet are called up from an effect after the first render, over a
 * background page or beside anchors. The map at the end is evaluated on import and turns two of
 * the option lists into sheet pages.
 */
import { type ComponentType, useContext, useEffect, useState } from 'react';
import { Animated, StyleSheet, View } from 'react-native';
import * as Kit from '..';
import { fakeNavigation } from '../testNavigation';
import { HalcyonText as Text } from '../text';
import { Group, long, nothing, Page } from './frame';

/**
 * 86 characters long. The long variants repeat it with a space after it, so repeat(5) gives 435
 * characters and repeat(40) gives 3480.
 */
const sentence = 'Everything you write is kept on this device, also while there is no connection at all.';

// ------------------------------------------------------------------------------------------------ dialogs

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
const LongQuestion = () => (
  <Kit.TextInputModal
    isVisible
    title={long}
    message={`${sentence} `.repeat(5)}
    initValueTextInput={long}
    textInputProps={{ placeholder: 'Name' }}
    cancelText="Leave as it is"
    submitText="Rename everywhere"
    onSubmitInput={nothing}
    onCloseDialog={nothing}
  />
);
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
/**
 * Passes the picture itself, emptyTasksSrc without a call, as FullModal does with src;
 * PermissionsModal instead calls its picture function and places the result.
 */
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
const LongCard = () => (
  <Kit.ModalPartialScreen2Btn
    headerText={long}
    bodyText={`${sentence} `.repeat(6)}
    ctaText="Keep both of the versions"
    cancelText="Decide another time"
    extraElement={<Text style={{ textAlign: 'center', marginBottom: 10 }}>{'More about this'}</Text>}
    hasCloseButton
    onCtaTap={nothing}
    onCancel={nothing}
  />
);
const Popup = () => (
  <Kit.PopupBase onClose={nothing}>
    <Text>{`${long}. `.repeat(6)}</Text>
  </Kit.PopupBase>
);
/**
 * At some 50 characters a line, 3480 characters make about 70 lines, more than a phone screen
 * holds, so this shows what the popup does with overflow.
 */
const LongPopup = () => (
  <Kit.PopupBase onClose={nothing}>
    <Text>{`${sentence} `.repeat(40)}</Text>
  </Kit.PopupBase>
);
/**
 * renderContent is a function that the modal calls for its own content, which lets the page mix a
 * theme picture with text. permissionsImage is called directly with its props, not used as a JSX
 * element, so it has to remain a plain function.
 */
function PermissionsModal() {
  const { theme } = useContext(Kit.ThemeContext);
  return (
    <Kit.FixedContentModalFullScreen1Btn
      visible
      animationType="none"
      headerText="Quilldex works best with these turned on"
      renderContent={() => (
        <>
          {theme.personalizedOnboarding.permissionsImage({ width: 180 })}
          <Text style={{ margin: 24, textAlign: 'center' }}>{sentence}</Text>
        </>
      )}
      ctaText="Continue"
      footerText="You can change this later in your device’s settings"
      onCtaTap={nothing}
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
    <Text>{'Content'}</Text>
  </Kit.ModalFullScreen2BtnTopHeader>
);
const PlainModal = () => (
  <Kit.HalcyonModal onClose={nothing}>
    <Text style={{ textAlign: 'center' }}>{'First'}</Text>
    <Text style={{ textAlign: 'center' }}>{'Second'}</Text>
  </Kit.HalcyonModal>
);
/**
 * The alert is opened by a call, not rendered as an element, so it belongs in an effect: called
 * while rendering, it would be repeated with each render. The buttons have only a text and a
 * style, so a press runs no code from here.
 */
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
    Kit.showAlert('Sign out of all accounts?', `${sentence} `.repeat(8), [
      { text: 'Sign out of this account only', style: 'destructive' },
      { text: 'Sign out of all accounts', style: 'destructive' },
      { text: 'Cancel', style: 'cancel' },
    ]);
  }, []);
  return <Behind />;
}
/** A screen for an overlay to lie over. */
const Behind = () => (
  <Page>
    {['Account', 'Default notebook', 'Dark mode', 'Passcode', 'Sync', 'Support', 'About'].map((text) => (
      <Kit.SettingsRow key={text} text={text} selectedOption="First notebook" showRightArrow />
    ))}
  </Page>
);

// ------------------------------------------------------------------------------------------------ toasts, hints

function Toasts() {
  // Toast and spinner start in the same effect, so the page shows how they share the screen. The
  // text carries b tags, which is why it goes through SimpleToastContentBTagged; ShortToast passes
  // a bare string as data instead.
  useEffect(() => {
    Kit.showToast({
      data: <Kit.SimpleToastContentBTagged text={`Moved to <b>${long}</b>`} lines={2} />,
      position: 'bottom',
    });
    Kit.showSpinner('Importing…');
  }, []);
  return <Behind />;
}
function ShortToast() {
  useEffect(() => {
    Kit.showToast({ data: 'Link copied' });
    Kit.showSpinner();
  }, []);
  return <Behind />;
}
/**
 * The component handed to showTooltip. Tooltips sets its text through componentProps; Hints passes
 * none, so the default sentence appears, which the maxWidth of 220 forces to wrap.
 */
const Tip = ({ text = sentence }: { text?: string }) => (
  <Text style={{ color: 'white', maxWidth: 220 }}>{text}</Text>
);
/**
 * A row holds the position name, the location and where the anchor sits across the page. The
 * location links a showTooltip call to its anchor, so each row has its own. The const assertion
 * keeps the names as literal types, which lets position index Kit.TooltipPosition below.
 */
const places = [
  ['BottomLeft', Kit.TooltipLocation.NavAllNotes, 'flex-start'],
  ['BottomCenter', Kit.TooltipLocation.NavTags, 'center'],
  ['BottomRight', Kit.TooltipLocation.NavTasks, 'flex-end'],
  ['TopLeft', Kit.TooltipLocation.NavSpaces, 'flex-start'],
  ['TopCenter', Kit.TooltipLocation.NavShared, 'center'],
  ['TopRight', Kit.TooltipLocation.NavTrash, 'flex-end'],
] as const;
function Tooltips() {
  const { showTooltip } = useContext(Kit.TooltipContext);
  useEffect(() => {
    // The first row, for example, gives NavAllNotes the text "BottomLeft: tap here to begin".
    // React runs the effects of children before those of their parent, so the anchors' own effects
    // have already run by now.
    for (const [position, location] of places)
      showTooltip(location, Tip, { componentProps: { text: `${position}: tap here to begin` } });
  }, [showTooltip]);
  return (
    <View style={{ flex: 1, padding: 24, paddingVertical: 40, justifyContent: 'space-between' }}>
      {places.map(([position, location, alignSelf]) => (
        <View key={position} style={{ height: 44, width: 110, alignSelf }}>
          <Kit.TooltipAnchor tooltipLocation={location} position={Kit.TooltipPosition[position]}>
            <Kit.CtaButton text="Notes" />
          </Kit.TooltipAnchor>
        </View>
      ))}
    </View>
  );
}
function Hints() {
  const { showTooltip } = useContext(Kit.TooltipContext);
  const { showOrblet } = useContext(Kit.OrbletContext);
  // Both calls find their target by location, so NavAllNotes and NewNote must match the two
  // anchors below. The Orblet at the bottom is rendered directly and needs neither call.
  useEffect(() => {
    showTooltip(Kit.TooltipLocation.NavAllNotes, Tip, { blockingOverlayColor: 'black' });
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
      <View style={{ alignSelf: 'center' }}>
        <Kit.Orblet keyboardBarSize />
      </View>
    </View>
  );
}

// ------------------------------------------------------------------------------------------------ the action sheet

const sortKeys = [{ key: 'updated' }, { key: 'created' }, { key: 'title' }];
/**
 * The ordinary menu, with selected, expandable, disabled and destructive options. Their order
 * matters: SheetRows takes the first four and opens those with a renderExpandedArea, so sort and
 * view are shown open while share and shortcut stay closed.
 */
const main: Kit.ActionSheetOption[] = [
  { key: 'share', title: 'Share', image: Kit.ShareIcon, onDismissAfterPress: nothing },
  { key: 'shortcut', title: 'Add to shortcuts', image: Kit.ShortcutIcon, isSelected: true },
  {
    key: 'sort',
    title: 'Sort by',
    image: Kit.SortIcon,
    selectedOption: () => 'Date updated',
    isDivider: true,
    // The height is stated apart from the content and has to follow it: 150 for the three sort
    // keys is 50 a row, so a further key needs a larger number.
    expandedAreaHeight: () => 150,
    renderExpandedArea: () => (
      <Kit.ActionSheetSublist
        items={sortKeys}
        titleForRow={(_, key) => `By ${key}`}
        selectedOptions={['updated']}
        disabledOptions={['title']}
        onPressRow={nothing}
      />
    ),
  },
  {
    key: 'view',
    title: 'View',
    image: Kit.GridIcon,
    // 96 less the padding of 8 above and below leaves 80 for the two buttons.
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
];
/**
 * Rarer forms of a row. The options long and lines share title and image and differ in
 * numberOfLines, so a title held to one line can be compared with one that has no limit. Others
 * combine selected with disabled, leave out the image or override the styles.
 */
const special: Kit.ActionSheetOption[] = [
  { key: 'heading', title: 'Recipes', isDisabled: true },
  { key: 'long', title: long, image: Kit.NotebookIcon, numberOfLines: 1 },
  { key: 'lines', title: long, image: Kit.NotebookIcon },
  { key: 'sub', title: 'Offline', subTitle: 'On', image: Kit.DownloadIcon },
  { key: 'longSub', title: 'Notebook', subTitle: long, image: Kit.NotebookIcon, numberOfLines: 1 },
  {
    key: 'value',
    title: 'Default notebook of all notes',
    selectedOption: () => long,
    image: Kit.NotebookIcon,
  },
  { key: 'chosen', title: 'Chosen but fixed', isSelected: true, isDisabled: true, image: Kit.PinIcon },
  { key: 'plain', title: 'Without a picture', isSelected: true },
  {
    key: 'red',
    title: 'In its own look',
    textStyle: { fontStyle: 'italic' },
    imageStyle: { tintColor: '#D9534F' },
    image: Kit.FlagIcon,
  },
];
/**
 * Returns a component, not an element. Call it at module level, as the page map does: a call
 * during rendering would make a new component type each time, and React would remount the whole
 * sheet. The options travel as a single section in the argument of fakeNavigation; without a
 * title, that section's title is undefined.
 */
const sheetOf = (data: Kit.ActionSheetOption[], title?: string) => () => (
  <>
    <Behind />
    <View style={StyleSheet.absoluteFill}>
      <Kit.ActionSheet navigation={fakeNavigation({ sections: [{ key: 'main', title, data }] })} />
    </View>
  </>
);
/**
 * day starts undefined, so isDoneDisabled holds until the calendar reports a day through setDay.
 * The calendar is given as a function child, which leaves it to PickerSheet when to render it.
 */
function DaySheet() {
  const [day, setDay] = useState<Date>();
  return (
    <>
      <Behind />
      <View style={StyleSheet.absoluteFill}>
        <Kit.PickerSheet title="Day" value={day} isDoneDisabled={!day} onBack={nothing}>
          {() => <Kit.MonthCalendar value={day} onChange={setDay} />}
        </Kit.PickerSheet>
      </View>
    </>
  );
}
/** The rows as they look while they are open. */
const SheetRows = () => (
  <Page>
    {main.slice(0, 4).map((option) => (
      <Kit.ActionSheetRow
        key={option.key}
        option={option}
        isExpanded={!!option.renderExpandedArea}
        isSelected={option.isSelected}
        onPress={nothing}
      />
    ))}
    <Kit.ActionSheetRowContentView title="Content row" image={Kit.SunIcon} />
    <Kit.ActionSheetRowContentView title="Open content row" image={Kit.MoonIcon} isExpanded />
    <Kit.ActionSheetRowContentView title={long} isDividerVisible={false} />
  </Page>
);

// ------------------------------------------------------------------------------------------------ motion

const slides = ['One', 'Two', 'Three'].map((label) => (
  <View key={label} style={{ flex: 1, height: 90, alignItems: 'center', justifyContent: 'center' }}>
    <Text>{label}</Text>
  </View>
));
/**
 * DraggableView calls its child with a height, which goes to an Animated.View because that accepts
 * animated values where a plain View does not. The overlay comes first so that the panel is drawn
 * over it.
 */
function Panel() {
  const { theme } = useContext(Kit.ThemeContext);
  return (
    <View style={{ flex: 1, justifyContent: 'flex-end' }}>
      <Kit.OverlayView type="dark" style={[StyleSheet.absoluteFill]} />
      <Kit.DraggableView childHeight={260} maxHeight={600} close={nothing}>
        {({ height }) => (
          <Animated.View style={{ height, padding: 20, backgroundColor: theme.bgPrimaryColor }}>
            <Text>{'Pull me up'}</Text>
          </Animated.View>
        )}
      </Kit.DraggableView>
    </View>
  );
}
const Box = ({ text }: { text: string }) => {
  const { theme } = useContext(Kit.ThemeContext);
  return (
    <View style={{ padding: 10, borderWidth: 1, borderColor: theme.list.dividerColor }}>
      <Text>{text}</Text>
    </View>
  );
};
function Motion() {
  const { theme } = useContext(Kit.ThemeContext);
  // One flag drives three samples. At first FadeInOut is hidden, FadeAndSlideInOut is visible and
  // expandedSections is 1; Play swaps the two boxes and makes it 3, and the next press goes back.
  const [isHere, setIsHere] = useState(true);
  return (
    <Page>
      <Group title="Progress">
        {[0, 30, 100].map((progress) => (
          <Kit.ProgressBar key={progress} progress={progress} />
        ))}
        <Kit.ProgressBar progress={60} progressColor={Kit.Colors.OceanBoatBlue} width={160} />
      </Group>
      <Group title="Fades" row>
        <Kit.FadeInOut visible={!isHere}>
          <Box text="Fades" />
        </Kit.FadeInOut>
        <Kit.FadeAndSlideInOut visible={isHere}>
          <Box text="Slides" />
        </Kit.FadeAndSlideInOut>
        <Kit.CtaButtonSecondary text="Play" onPress={() => setIsHere(!isHere)} />
      </Group>
      <Group title="Sections">
        <Kit.ExpandableView
          expandedSections={isHere ? 1 : 3}
          sections={['first', 'second', 'third'].map((name) => ({ name, content: <Box text={name} /> }))}
        />
      </Group>
      <Kit.SlideCarousel slides={slides} />
      <View style={{ height: 100, marginTop: 16 }}>
        <Kit.PulseCircle
          backgroundColor={Kit.Colors.QuilldexGreenLight}
          diameter={90}
          initialDiameter={30}
          duration={1500}
        />
      </View>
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
      <Group title="Loading">
        <Kit.Placeholder Animation={Kit.Fade}>
          <Kit.PlaceholderLine width={60} />
          <Kit.PlaceholderLine />
          <Kit.PlaceholderLine width={80} />
        </Kit.Placeholder>
      </Group>
      <Kit.EmptyRow />
    </Page>
  );
}

/**
 * sheetOf runs here, on import, so main and special have to be defined above this map. The other
 * entries are components, which React calls only when they are rendered.
 */
export const overlayPages: Record<string, ComponentType> = {
  question: Question,
  longQuestion: LongQuestion,
  alert: Alert,
  longAlert: LongAlert,
  fullModal: FullModal,
  pageModal: PageModal,
  permissionsModal: PermissionsModal,
  plainModal: PlainModal,
  cardModal: CardModal,
  longCard: LongCard,
  popup: Popup,
  longPopup: LongPopup,
  toasts: Toasts,
  shortToast: ShortToast,
  tooltips: Tooltips,
  hints: Hints,
  daySheet: DaySheet,
  sheet: sheetOf(main),
  specialSheet: sheetOf(special, 'Options'),
  sheetRows: SheetRows,
  panel: Panel,
  motion: Motion,
};
