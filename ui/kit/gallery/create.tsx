/*
 * Puts the creation toolbar, the creation button and their parts on gallery pages, which leave
 * through createPages. A page with a creation button passes through Providers for navigation and
 * the main stack, then through Chosen, which writes the preferences before it lets its children
 * mount, and may end in Opened, which opens the menu. Loading the module also has effects of its
 * own: it adds a German entry to the shared translations and makes the one navigator that these
 * pages use.
 */
import { type ComponentType, type ReactNode, useContext, useEffect, useState } from 'react';
import { Animated, ScrollView, View } from 'react-native';
import { Navigator } from '../../app/navigation/controller';
import { NavigationRoot } from '../../app/navigation/library';
import { NoteCreationLessonsContext, NotificationsContext } from '../../app/shell/later';
import { MainStackContext, MainStackProvider } from '../../app/shell/MainStackContext';
import { CreationButton, CreationButtonComponent, MainToolbar, MainToolbarItem } from '../../create';
import { actionIcons } from '../../create/actionIcons';
import { Colour } from '../../create/default/ButtonGestures';
import { DefaultButtonProvider } from '../../create/default/DefaultButtonContext';
import { buttonItemsCircle, buttonItemsPill } from '../../create/default/items';
import { SwipeHints } from '../../create/default/OnboardingSliders';
import { SharedFontSizeProvider } from '../../create/default/ShrinkableText';
import { SplitNoteRow, titles } from '../../create/SplitNoteMenu';
import { ButtonAction, UserPreferenceKeys, useUserPreferences } from '../../data';
import { I18NTable, textsOf } from '../../i18n';
import { translations } from '../../i18n/translations';
import * as Kit from '..';

// The toolbar and the buttons from which notes start, in their states.

/** As long as texts get: `?lang=de`. */
const german = {
  new: 'Neu',
  newNoteButtonTitle: 'Neue Notiz',
  newNoteButtonTitleShortened: 'Notiz',
  newAudioNoteTitle: 'Audioaufnahme',
  newNoteMenuItemTitle_NewReminderNote: 'Erinnerung hinzufügen',
  newNoteMenuItemTitle_NewTask: 'Neue Aufgabe',
  newNoteMenuItemTitle_NewAudioNote: 'Audio aufnehmen',
  newNoteMenuItemTitle_NewInkNote: 'Freihandzeichnung beginnen',
  newNoteMenuItemTitle_NewNoteWithAttachment: 'Anhang hinzufügen',
  newNoteMenuItemTitle_NewCameraNote: 'Foto aufnehmen',
  newNoteMenuItemTitle_NewScannedNote: 'Dokument scannen',
  newNoteMenuItemTitle_NewBlankNote: 'Leere Notiz',
  note: 'Notiz',
  taskNote: 'Aufgabennotiz',
  template: 'Vorlage',
  reminder: 'Erinnerung',
  calendar: 'Kalender',
  task: 'Aufgabe',
  sketch: 'Freihandskizze',
  attach: 'Anhängen',
  camera: 'Kamera',
  scan: 'Einscannen',
};
// Only the MainNavigation texts are in German; every other namespace comes back in English.
// Spreading german last lets it win, while a key it lacks keeps its English text instead of coming
// out empty.
translations.de = (namespace) => {
  const english = translations.en!(namespace);
  return namespace === I18NTable.MainNavigation ? { ...english, ...german } : english;
};

const main = textsOf('MainNavigation');

function Bar({ hasSearch = true }: { hasSearch?: boolean }) {
  return (
    <MainToolbar
      LeftItemComponent={
        <MainToolbarItem
          kind={0}
          accessibilityLabel={main('sidebarButtonAccessibilityLabel')}
          onPress={() => {}}
        />
      }
      RightItemComponent={
        hasSearch && (
          <MainToolbarItem
            kind={1}
            accessibilityLabel={main('searchButtonAccessibilityLabel')}
            onPress={() => {}}
          />
        )
      }
    />
  );
}

/**
 * Renders nothing on the first pass. The effect then stores both preferences and sets isSet, and
 * only after that do the children mount. Without this wait they could first draw the button from
 * an earlier choice, and Opened could open the menu for it.
 */
function Chosen({ button, children }: { button: number; children: ReactNode }) {
  const preferences = useUserPreferences();
  const [isSet, setIsSet] = useState(false);
  useEffect(() => {
    preferences.setValue(button, UserPreferenceKeys.CreationButtonSelection);
    const { NewNote, Task, Camera, Scan, Template, Sketch } = ButtonAction;
    preferences.setValue(
      [NewNote, Task, Camera, Scan, Template, Sketch],
      UserPreferenceKeys.CreationButtonSelectedButtons,
    );
    setIsSet(true);
  }, [preferences, button]);
  return isSet && children;
}
/**
 * Draws nothing; it opens the menu once mounted. It has to sit below MainStackProvider, whose
 * context it calls, and inside Chosen, so that the button's kind is settled by then.
 */
function Opened() {
  const { openCreationButtonMenu } = useContext(MainStackContext);
  useEffect(() => openCreationButtonMenu('gallery'), [openCreationButtonMenu]);
  return null;
}

/**
 * Made once, outside the components, so that a new render of Providers does not start over with a
 * fresh navigator.
 */
const navigator = new Navigator({ NoteList: null });
const Providers = ({ children }: { children: ReactNode }) => (
  <NavigationRoot navigator={navigator}>
    <MainStackProvider>{children}</MainStackProvider>
  </NavigationRoot>
);
/** A list with the toolbar and the button over it. */
function Screen({ button, isOpen, lessons }: { button: number; isOpen?: boolean; lessons?: number }) {
  // Only the lesson whose number equals lessons is enabled: with 2, the first is off and the
  // second on, and without a number both are off. Marking a lesson as shown does nothing here, so
  // it stays enabled for as long as the page is open.
  const lesson = (number: number) => ({ isEnabled: lessons === number, setAnimationAsShown() {} });
  return (
    <Providers>
      <Chosen button={button}>
        <NoteCreationLessonsContext.Provider
          value={{ afterFirstNote: lesson(1), afterSecondNote: lesson(2) }}
        >
          {isOpen && <Opened />}
          <View style={{ flex: 1, overflow: 'hidden' }}>
            <View style={{ flex: 1, overflow: 'hidden' }}>
              <Kit.HeaderLarge title="Notes" itemCount={42} style={{ margin: 16 }} />
              {Object.keys(titles).map((row) => (
                <Kit.SettingsRow key={row} text="A note that lies behind" />
              ))}
            </View>
            <Bar />
            <CreationButtonComponent />
          </View>
        </NoteCreationLessonsContext.Provider>
      </Chosen>
    </Providers>
  );
}

const wrap = { flexDirection: 'row', flexWrap: 'wrap', gap: 16, padding: 16 } as const;
/**
 * Shows the parts of the button outside the button itself. The circles share one
 * SharedFontSizeProvider, whereas the pills go in pairs with a DefaultButtonProvider for each
 * pair. The starts 0 to 8 cover ten pills; an eleventh would need another start. Only the pair
 * from 8 on may not wrap.
 */
function Items() {
  const { bgPrimaryColor, creationButtons } = Kit.useTheme();
  const pills = Object.entries(buttonItemsPill) as [string, ComponentType][];
  return (
    <Providers>
      <ScrollView style={{ backgroundColor: creationButtons.defaultButton.backgroundColor }}>
        <View style={wrap}>
          <SharedFontSizeProvider initialFontSize={14} minFontSize={12}>
            {(Object.entries(buttonItemsCircle) as [string, ComponentType][]).map(([action, Item]) => (
              <Item key={action} />
            ))}
          </SharedFontSizeProvider>
        </View>
        {[0, 2, 4, 6, 8].map((first) => (
          <DefaultButtonProvider key={first}>
            <View style={[wrap, { flexWrap: first < 8 ? 'wrap' : 'nowrap', paddingBottom: 0 }]}>
              {pills.slice(first, first + 2).map(([action, Item]) => (
                <Item key={action} />
              ))}
            </View>
          </DefaultButtonProvider>
        ))}
        <View style={{ margin: 16, backgroundColor: bgPrimaryColor }}>
          {(Object.keys(titles) as unknown as (keyof typeof titles)[]).map((action) => (
            <SplitNoteRow
              key={action}
              title={main(titles[action])}
              image={actionIcons[action]}
              onPress={() => {}}
            />
          ))}
        </View>
      </ScrollView>
    </Providers>
  );
}

/**
 * The first two bars use whatever the contexts hold outside, the third adds a due reminder, and
 * the last three also show background sync.
 */
function Toolbars() {
  // Wraps a bar in the three contexts it draws from. The last call, ring(85, 2), combines sync at
  // 85 percent with two due reminders; the other two leave the reminders at 0.
  const ring = (backgroundSyncPercent: number, dueRemindersCount = 0) => (
    <NotificationsContext.Provider value={{ dueRemindersCount, unReadThreadCount: 0 }}>
      <Kit.SyncStateContext.Provider value={{ shouldShowLimitedSyncUI: true, syncProgressType: 'None' }}>
        <Kit.SyncProgressContext.Provider
          value={{ backgroundSyncPercent, adaptiveDownsyncType: '', syncProgressType: '', loading: false }}
        >
          <Bar />
        </Kit.SyncProgressContext.Provider>
      </Kit.SyncStateContext.Provider>
    </NotificationsContext.Provider>
  );
  return (
    <Providers>
      <View style={{ gap: 40, paddingVertical: 40 }}>
        <Bar />
        <Bar hasSearch={false} />
        <NotificationsContext.Provider value={{ dueRemindersCount: 1, unReadThreadCount: 0 }}>
          <Bar />
        </NotificationsContext.Provider>
        {ring(0)}
        {ring(40)}
        {ring(85, 2)}
      </View>
    </Providers>
  );
}

/**
 * Freezes a swipe at three stages for each of the two names. The pull is 66 times the part, so
 * 13.2, 39.6 and 66, and nothing here animates it further. The name and the part together make the
 * key, as either alone would repeat.
 */
function Swipes() {
  return (
    <View style={{ gap: 40, padding: 40, alignItems: 'center' }}>
      {[0.2, 0.6, 1].flatMap((part) =>
        (['note', 'task'] as const).map((name) => (
          <View
            key={name + part}
            style={{ width: 110, height: 44, borderRadius: 22, backgroundColor: Kit.Colors.QuilldexGreen }}
          >
            <Colour name={name} pull={new Animated.Value(66 * part)} width={110} height={44} />
          </View>
        )),
      )}
      <View style={{ width: 110, height: 44, borderRadius: 22, backgroundColor: Kit.Colors.QuilldexGreen }}>
        <SwipeHints />
      </View>
    </View>
  );
}

/**
 * The arrow functions are made once with the module, so each page keeps the same component type.
 * Made during a render they would be new types each time, and React would mount the whole screen
 * again.
 */
export const createPages: Record<string, ComponentType> = {
  toolbars: Toolbars,
  splitButton: () => <Screen button={CreationButton.SplitNote} />,
  // Differs from splitButton only in isOpen, which adds Opened to the screen.
  splitMenu: () => <Screen button={CreationButton.SplitNote} isOpen />,
  firstLesson: () => <Screen button={CreationButton.SplitNote} lessons={1} />,
  secondLesson: () => <Screen button={CreationButton.SplitNote} lessons={2} />,
  defaultButton: () => <Screen button={CreationButton.Default} />,
  defaultPanel: () => <Screen button={CreationButton.Default} isOpen />,
  buttonSwipes: Swipes,
  creationItems: Items,
};
