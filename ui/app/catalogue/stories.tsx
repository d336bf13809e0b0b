/*
 * Lists component kinds with named variants, each a function that draws the component from the
 * current `StorySettings`. A story asks the settings for its values by label and default, then
 * passes them on as props, so it keeps no values itself. State that a component expects from its
 * owner lives in small wrappers such as `Switch` and `Permissions`. Modals go through
 * `CatalogueModalPresenter`, which gets the component, its props and, in `dismissFor`, the names
 * of the callbacks that close it.
 */
import { type ReactNode, useState } from 'react';
import { View } from 'react-native';
import { JexMigrationSwitchAccountsModal } from '../../account/split/JexMigrationSwitchAccountsModal';
import {
  AnimateToast,
  Colors,
  corners,
  FixedContentModalFullScreen1Btn,
  HalcyonText,
  HeaderButtonsContainer,
  HeaderImageButton,
  HeaderTextButton,
  KitModal,
  LabeledSwitch,
  ModalFullScreen2Btn,
  ModalFullScreen2BtnTopHeader,
  ModalPartialScreen2Btn,
  OverflowButton,
  ProfileImage,
  SimpleTooltipBody,
  space,
  TagIcon,
  TextButtonWithBorder,
  Toast,
  TooltipPosition,
  TooltipPresenter,
} from '../../kit';
import { FirstNoteCreationModal } from '../../onboarding/firstNote/FirstNoteCreationModal';
import { UpfrontPermissionsPresentationalComponent } from '../../onboarding/permissions/UpfrontPermissionsPresentationalComponent';
import { SecondClientUpsell } from '../../services/desktopPrompt/SecondClientUpsellModal';
import { SplitView } from '../split/SplitView';
import { CatalogueModalPresenter } from './CatalogueModalPresenter';
import type { StorySettings } from './settings';

/** Draws a component with the values that its settings have now. */
export type Story = (settings: StorySettings) => ReactNode;

const sample = 'A sample text';
/**
 * An SVG inside the URI, so the default needs no network. It also shows whether animation works:
 * the radius runs from 2 to 4 and back every two seconds. Around the centre 4.5 the widest circle
 * reaches from 0.5 to 8.5, which stays inside the view box of 9.
 */
const picture =
  'data:image/svg+xml,%3Csvg%20xmlns=%27http://www.w3.org/2000/svg%27%20viewBox=%270%200%209%209%27%3E%3Ccircle%20cx=%274.5%27%20cy=%274.5%27%20r=%273%27%20fill=%27green%27%3E%3Canimate%20attributeName=%27r%27%20values=%272;4;2%27%20dur=%272s%27%20repeatCount=%27indefinite%27/%3E%3C/circle%3E%3C/svg%3E';

/**
 * Goes in as the last argument of a setting, its group. One constant keeps the group's name the
 * same in all the modal stories that use it.
 */
const modal = 'Modal';
/**
 * The keys are the labels to choose from, the values are what the modals get as `animationType`.
 * Without `as const` the values would widen to `string` and no longer fit the type argument below.
 */
const transitions = { None: 'none', Slide: 'slide', Fade: 'fade' } as const;
/**
 * `first` is the choice at the start. Its type leaves out 'none', so a story has to begin with a
 * visible transition, though all three can be chosen later.
 */
const transition = (settings: StorySettings, first: 'slide' | 'fade', group?: string) =>
  settings.choice<'none' | 'slide' | 'fade'>('Transition Type', transitions, first, group);
/**
 * Ground and text come as a pair, so one switch can't leave black text on black: `true` gives a
 * black ground with white text, `false` the reverse.
 */
const colors = (isDark: boolean) =>
  isDark ? { ground: Colors.Black, text: Colors.White } : { ground: Colors.White, text: Colors.Black };
/**
 * Wraps the text in `{ uri }`, the form of an image source in React Native. It passes no group, so
 * this setting stands apart from the texts that modal stories put under `modal`.
 */
const pictureOf = (settings: StorySettings) => ({
  uri: settings.text('Image URL (gifs work too!)', picture),
});

/**
 * Has no content that could give it a size. `flex` fills a parent with a height, `minHeight` keeps
 * 120 where the parent is only as high as its content, and `alignSelf` gives it a width where the
 * parent centres its children.
 */
const Filler = ({ color }: { color: string }) => (
  <View style={{ flex: 1, minHeight: 120, alignSelf: 'stretch', backgroundColor: color }} />
);

/** The box makes the room of a bar's buttons visible. */
const headerButtons = (draw: Story) => (settings: StorySettings) => {
  // The button and its box ask the same settings object. The group 'Container' keeps the two sizes
  // below apart from the button's own settings.
  const button = draw(settings);
  // Both sizes start at their minimum, so the box can only grow from there: to 320 in width and to
  // 120 in height.
  const minWidth = settings.number('Min width', 60, { min: 60, max: 320, step: 1 }, 'Container');
  const minHeight = settings.number('Min height', 45, { min: 45, max: 120, step: 1 }, 'Container');
  return (
    <View style={{ alignSelf: 'center', minWidth, minHeight, backgroundColor: Colors.White }}>
      <HeaderButtonsContainer>{button}</HeaderButtonsContainer>
    </View>
  );
};

/**
 * `LabeledSwitch` gets `isOn` from outside and just reports a toggle, so something has to hold the
 * state. New texts from the settings arrive as props and leave the switch as it was.
 */
function Switch({ title, body }: { title: string; body?: string }) {
  const [isOn, setIsOn] = useState(false);
  return (
    <View style={{ paddingHorizontal: space.lg }}>
      <LabeledSwitch titleText={title} bodyText={body} isOn={isOn} onToggle={() => setIsOn(!isOn)} />
    </View>
  );
}

/**
 * The three flags live above the presenter, so each toggle draws this component again and hands
 * new values down through `innerProps`. Closing the modal doesn't reset them while this stays
 * mounted. The toggles change these flags and nothing else; they don't ask the system for a
 * permission.
 */
function Permissions() {
  const [isNotificationsEnabled, setNotifications] = useState(false);
  const [isPhotosEnabled, setPhotos] = useState(false);
  const [isCameraEnabled, setCamera] = useState(false);
  return (
    <CatalogueModalPresenter
      ModalComponent={UpfrontPermissionsPresentationalComponent}
      dismissFor={['onCtaTap']}
      innerProps={{
        isNotificationsEnabled,
        isPhotosEnabled,
        isCameraEnabled,
        toggleNotifications: () => setNotifications(!isNotificationsEnabled),
        togglePhotos: () => setPhotos(!isPhotosEnabled),
        toggleCamera: () => setCamera(!isCameraEnabled),
      }}
    />
  );
}

/** It has no switch of its own for being seen. */
const MigrationModal = ({ visible, onCtaTap }: { visible: boolean; onCtaTap(): void }) =>
  visible && (
    <KitModal onRequestClose={onCtaTap}>
      <JexMigrationSwitchAccountsModal onFinish={onCtaTap} />
    </KitModal>
  );

/**
 * While `visible` is false nothing is mounted, so state inside the modal starts afresh at each
 * opening.
 */
const FirstNote = ({ visible, dismissModal }: { visible: boolean; dismissModal(): void }) =>
  visible && <FirstNoteCreationModal dismissModal={dismissModal} />;

/**
 * Shared by both tooltip variants. Without `title` the body gets `undefined`. The variant with a
 * title asks for that setting before this function asks for its own, as arguments are evaluated
 * first.
 */
const tooltip = (settings: StorySettings, title?: string) => {
  // No view is measured here; the numbers alone place the anchor. By default it is a point without
  // size at x 50 and y 300.
  const anchorPosition = {
    height: settings.number('height', 0),
    width: settings.number('width (adjust automatically with content)', 0),
    x: settings.number('x offset', 50),
    y: settings.number('y offset', 300),
  };
  const offsets = {
    horizontal: settings.number('horizontal', 20),
    vertical: settings.number('vertical', 20),
  };
  // `TooltipPosition` serves both as the type and as the object of choices, so a position added to
  // it can be chosen here without a change.
  const position = settings.choice<TooltipPosition>('position', TooltipPosition, TooltipPosition.BottomLeft);
  return (
    <TooltipPresenter anchorProps={{ anchorPosition, offsets, position }}>
      <SimpleTooltipBody title={title} body={settings.text('body', sample)} />
    </TooltipPresenter>
  );
};

/**
 * The array keeps the kinds in the order written. Variants are keys of an object, so their names
 * must differ within a kind. Elements arise only when a variant is called, not when the list is
 * built.
 */
export const stories: readonly (readonly [kind: string, variants: Readonly<Record<string, Story>>])[] = [
  [
    'SplitView',
    {
      // The two colours show where one pane ends and the other begins when the switch changes
      // `expandedMaster`.
      General: (settings) => (
        <SplitView
          master={<Filler color={Colors.QuilldexGreen} />}
          detail={<Filler color={Colors.Gray65} />}
          expandedMaster={settings.switch('Master is expanded')}
        />
      ),
    },
  ],
  [
    'Toast',
    {
      'Top Toast': (settings) => (
        <AnimateToast visible isOverModal>
          <Toast position="top" showToastAfter={0} timeShowDuration={10}>
            {settings.text('Message', sample)}
          </Toast>
        </AnimateToast>
      ),
    },
  ],
  [
    'FixedContentModalFullScreen1Btn',
    {
      General(settings) {
        // One switch drives the ground and both text colours.
        const { ground, text } = colors(settings.switch('Dark Mode'));
        return (
          <CatalogueModalPresenter
            ModalComponent={FixedContentModalFullScreen1Btn}
            dismissFor={['onCtaTap']}
            innerProps={{
              backgroundColor: ground,
              titleTextColor: text,
              footerTextColor: text,
              animationType: transition(settings, 'fade'),
              headerText: settings.text('Header', sample),
              footerText: settings.text('Footer', sample),
              ctaText: settings.text('Main CTA', sample),
              // The modal takes its content as a function. The filler shows how much room is left
              // between header and footer.
              renderContent: () => <Filler color={Colors.Gray65} />,
            }}
          />
        );
      },
    },
  ],
  [
    'HeaderTextButton',
    {
      Text: headerButtons((settings) => <HeaderTextButton>{settings.text('Text', sample)}</HeaderTextButton>),
      'Add Tag': headerButtons(() => <HeaderImageButton image={TagIcon} accessibilityLabel="Add tag" />),
      Overflow: headerButtons(() => <OverflowButton accessibilityLabel="More" />),
    },
  ],
  [
    'LabeledSwitch',
    {
      General: (settings) => (
        <Switch title={settings.text('Title', sample)} body={settings.text('Body text', sample)} />
      ),
      'Single label': (settings) => <Switch title={settings.text('Label', sample)} />,
    },
  ],
  [
    'ModalFullScreen2Btn',
    {
      General(settings) {
        // The default `false` has to be written out because the group comes after it.
        const { ground, text } = colors(settings.switch('Dark Mode', false, modal));
        return (
          <CatalogueModalPresenter
            ModalComponent={ModalFullScreen2Btn}
            dismissFor={['onCancel', 'onCtaTap']}
            innerProps={{
              backgroundColor: ground,
              textColor: text,
              animationType: transition(settings, 'slide', modal),
              headerText: settings.text('Header', sample, modal),
              bodyText: settings.text('Body', sample, modal),
              ctaText: settings.text('Main CTA', sample, modal),
              cancelText: settings.text('Secondary CTA', sample, modal),
              imageSrc: pictureOf(settings),
            }}
          />
        );
      },
    },
  ],
  [
    'ModalPartialScreen2Btn',
    {
      General(settings) {
        // The settings are read while the story is drawn, not inside `Presented`, which sees them
        // through its closure.
        const props = {
          imageSrc: pictureOf(settings),
          headerText: settings.text('Header', sample, modal),
          bodyText: settings.text('Body', sample, modal),
          ctaText: settings.text('Main CTA', sample, modal),
          cancelText: settings.text('Secondary CTA', sample, modal),
        };
        // Both buttons end in the `dismissModal` that the presenter hands in, so no `dismissFor`
        // is needed. There is no `visible` prop either, unlike in `FirstNote`.
        const Presented = ({ dismissModal }: { dismissModal(): void }) => (
          <ModalPartialScreen2Btn {...props} onCancel={dismissModal} onCtaTap={dismissModal} />
        );
        return <CatalogueModalPresenter ModalComponent={Presented} isDirectlyManagedModal={false} />;
      },
    },
  ],
  [
    'Text Button With Border',
    {
      General(settings) {
        const text = settings.text('Button Text', sample);
        const color = settings.text('Font & Border Color', 'white');
        const backgroundColor = settings.text('Background Color', 'black');
        // The defaults lie on the steps: 280 is 28 steps of 10, and the height of 40 is 8 steps of
        // 5.
        const width = settings.number('Width', 280, { min: 0, max: 400, step: 10 });
        const height = settings.number('Height', 40, { min: 0, max: 100, step: 5 });
        // `as const` keeps 'center' a literal; as a plain `string` it wouldn't fit the style's
        // type.
        const container = {
          alignSelf: 'center',
          width,
          height,
          borderColor: color,
          backgroundColor,
        } as const;
        // The container has the chosen size and the button fills it by `flex`. `minHeight: 0` lets
        // the button follow down to small heights such as 5.
        return (
          <TextButtonWithBorder
            text={text}
            buttonStyles={{ container, button: { minHeight: 0, flex: 1 }, text: { color } }}
          />
        );
      },
    },
  ],
  [
    'ModalFullScreen2BtnTopHeader',
    {
      // The content is passed as `children`, already drawn with the text colour of this draw, so
      // the dark switch reaches it too. Its lines serve as their own keys and must therefore
      // differ.
      General(settings) {
        const { ground, text } = colors(settings.switch('Dark Mode', false, modal));
        return (
          <CatalogueModalPresenter
            ModalComponent={ModalFullScreen2BtnTopHeader}
            dismissFor={['onCancel', 'onCtaTap']}
            innerProps={{
              backgroundColor: ground,
              headerTextColor: text,
              cancelTextColor: text,
              animationType: transition(settings, 'slide', modal),
              headerText: settings.text('Header', sample, modal),
              ctaText: settings.text('Main CTA', sample, modal),
              cancelText: settings.text('Secondary CTA', sample, modal),
              ctaSubText: settings.text('Main CTA Sub Text', sample),
              children: (
                <View
                  style={{
                    alignItems: 'center',
                    padding: space.xl,
                    borderWidth: 1,
                    borderColor: Colors.Gray65,
                    borderRadius: corners.button,
                  }}
                >
                  <ProfileImage circleSize={120} />
                  {['A name', 'An address', 'A company'].map((line) => (
                    <HalcyonText key={line} look="body" style={{ color: text }}>
                      {line}
                    </HalcyonText>
                  ))}
                </View>
              ),
            }}
          />
        );
      },
    },
  ],
  [
    'JexMigrationCongrats',
    {
      // `MigrationModal` sends both a close request and the end of its content to `onCtaTap`, so
      // that one name covers both ways out.
      General: () => <CatalogueModalPresenter ModalComponent={MigrationModal} dismissFor={['onCtaTap']} />,
    },
  ],
  [
    'SecondClientUpsellModal',
    {
      General: () => (
        <CatalogueModalPresenter ModalComponent={SecondClientUpsell} dismissFor={['onCtaTap', 'onCancel']} />
      ),
    },
  ],
  ['UpfrontPermissions', { General: () => <Permissions /> }],
  [
    'FirstNoteCreation',
    {
      // The name must match the callback prop that `FirstNote` takes, which is `dismissModal` here
      // and not `onCtaTap`.
      Modal: () => <CatalogueModalPresenter ModalComponent={FirstNote} dismissFor={['dismissModal']} />,
    },
  ],
  [
    'SimpleTooltipBody',
    {
      'No title': (settings) => tooltip(settings),
      'With title': (settings) => tooltip(settings, settings.text('title', sample)),
    },
  ],
];
