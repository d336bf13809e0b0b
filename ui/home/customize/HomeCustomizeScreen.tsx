/*
 * Runs the screen on which the home widgets and the background are arranged. Changes to the
 * widgets collect in useArrangement, while a new background and a newly chosen note come back from
 * other screens as navigation parameters. "Done" uploads the background first, then sends the
 * widget changes, and closes the screen only if both succeed. Leaving with changes asks for
 * confirmation. A reset doesn't go through the collected changes: it is executed at once after its
 * own confirmation.
 */
import { Fragment, useEffect, useRef } from 'react';
import { Pressable, ScrollView, StyleSheet, View } from 'react-native';
import { useBar } from '../../app/shell/useBar';
import {
  boardCustomizeMutation,
  recordClientEvent,
  resetDefaultWidgetsMutation,
  userServiceLevelQuery,
  useSubscription,
} from '../../data';
import { I18NTable, textsOf, translate } from '../../i18n';
import {
  Band,
  barFontScale,
  corners,
  DoneButton,
  fonts,
  HalcyonText,
  ImageIcon,
  SimpleToastContent,
  showAlert,
  showToast,
  space,
  useBackHandler,
  useKeptPress,
  useLatest,
  useNavigation,
  useTheme,
  useWork,
} from '../../kit';
import { addressOf, kindOfChange, uploadToBoard } from '../background/choice';
import { HomePicture } from '../background/HomePicture';
import { useBoardBackgroundUrl, useHomeBackground } from '../background/useHomeBackground';
import { CustomizeDivider } from '../frame/dividers';
import { useHomeBoard, useHomeDispatch } from '../HomeContext';
import { useWidgetLabels } from '../useWidgetLabels';
import { homeLogger } from '../widgets';
import { CustomizeWidgetRow } from './CustomizeWidgetRow';
import { SortableRows } from './SortableRows';
import { useArrangement } from './useArrangement';

const text = textsOf('Home');
/**
 * The title and the button of the discard dialog come from this second table of texts.
 */
const inkText = textsOf('InkScreen');

const tell = (key: Parameters<typeof text>[0]) =>
  showToast({ data: <SimpleToastContent text={text(key)} />, position: 'bottom' });

/** The row needs this time to move to its place. After that, the user is asked for a note. */
const SELECT_NOTE_AFTER_MS = 400;

/** Lets the user sort, hide and show widgets, and choose a background. Nothing is saved before "Done". */
export function HomeCustomizeScreen() {
  const navigation = useNavigation<'HomeCustomizeScreen'>();
  const { navigate } = navigation;
  const { iconTintColor, rootBackgroundColor } = useTheme();
  const { boardID } = useHomeBoard();
  const { data: serviceLevel } = useSubscription(userServiceLevelQuery);
  const labelOf = useWidgetLabels();
  const arrangement = useArrangement();
  const { widgets, shown, hidden, toggled } = arrangement;
  const boardBackground = useHomeBackground();
  const boardBackgroundUrl = useBoardBackgroundUrl();
  const dispatch = useHomeDispatch();
  const newBackground = navigation.getParam('background');
  // A background in the parameters takes the place of the board's own, both in the picture here
  // and in the preview.
  const background = newBackground ? addressOf(newBackground) : boardBackground;
  // A background in the parameters counts as a change by itself; it isn't compared with the
  // present one.
  const hasChanged = arrangement.hasChanged || newBackground !== undefined;

  const close = () => navigation.dismiss();
  const [save, isSaving] = useWork(async () => {
    if (!boardID) return;
    // Relies on each id having an entry in widgets; a missing one would throw here.
    const kinds = (ids: readonly string[]) => ids.map((id) => widgets.get(id)!.widgetType);
    // Recorded before anything is saved, so a failed attempt is recorded too. Positions start at
    // 1: the first shown widget gets widgetIndex 1, the second 2.
    recordClientEvent({
      category: 'home',
      action: 'start-home-customization',
      label: 'customization>done',
      headerChange: kindOfChange(newBackground),
      enabledWidgets: kinds(shown).map((widgetType, i) => ({ widgetIndex: i + 1, widgetType })),
      disabledWidgets: kinds(hidden),
    });
    try {
      if (newBackground) {
        await uploadToBoard(boardID, 'headerBG', newBackground);
        // Dispatched only once the upload has succeeded. insteadOf names the board's background
        // URL as it was before the change.
        dispatch({
          type: 'SetSavedBgImage',
          value: { picture: addressOf(newBackground), insteadOf: boardBackgroundUrl },
        });
      }
      // If only the background has changed, the list is empty and no request is made. A falsy
      // result is turned into an error, so that a refusal is handled like a failed request.
      const widgetMutations = arrangement.mutations();
      if (widgetMutations.length > 0 && !(await boardCustomizeMutation.execute({ widgetMutations })))
        throw new Error('The data layer refused the changes');
    } catch (error) {
      // The changes stay here, so that the user can try again.
      homeLogger.error('Failed to apply customization changes', error);
      showAlert(text('customizeFail'));
      return;
    }
    // Reached only if nothing failed, as the catch block returns before it.
    close();
    tell('customizeSuccess');
  });
  // save does nothing without a board id, so the press goes through useKeptPress, which is told
  // whether there is one. "Done" is disabled while a save is due as well as while it runs.
  const [press, isSaveDue] = useKeptPress(boardID !== null, save);
  // Also used as onLeave of the bar and by the back handler, so these ways out ask the same
  // question.
  const cancel = () => {
    if (!hasChanged) return close();
    showAlert(
      inkText('inkDiscardChangesTitle'),
      text('cancelDialogDesc'),
      [
        {
          text: translate(I18NTable.Alert, 'alertCancelButtonTitle'),
          style: 'cancel',
          onPress: () => homeLogger.info('Cancel Pressed'),
        },
        { text: inkText('inkDiscardButton'), style: 'destructive', onPress: close },
      ],
      { cancelable: true },
    );
  };
  useBackHandler(hasChanged, cancel);
  useBar({
    title: text('customizeTitle'),
    leading: 'cancel',
    onLeave: cancel,
    buttons: <DoneButton disabled={!hasChanged || isSaving || isSaveDue} onPress={press} />,
  });

  const reset = async () => {
    // Stays false both when the request throws and when it returns anything but true, so both end
    // in the same message.
    let isReset = false;
    try {
      // The reset button is only rendered once serviceLevel is known, which is what the ! relies
      // on.
      isReset = (await resetDefaultWidgetsMutation.execute({ serviceLevel: serviceLevel! })) === true;
    } catch (error) {
      homeLogger.error('Failed to reset widgets', error);
    }
    // Unlike a failed save, a failed reset closes the screen too.
    close();
    tell(isReset ? 'resetSuccess' : 'resetFail');
  };
  const askToReset = () =>
    showAlert(
      text('resetWidgetsTitle'),
      text('resetWidgetsDescription'),
      [
        { text: translate(I18NTable.Alert, 'alertCancelButtonTitle'), style: 'cancel' },
        { text: text('resetWidgetsButton'), style: 'destructive', onPress: () => void reset() },
      ],
      { cancelable: true },
    );

  // The widget's id travels along, since the answer has to say which widget the chosen note is
  // for.
  const selectNote = (pinnedWidgetId: string) =>
    navigate('SelectNoteStack', {
      isPinModeEnabled: true,
      isBackButtonVisible: true,
      isCustomizeMode: true,
      pinnedWidgetId,
    });
  // Holds the one pending timer that will open the note selection.
  const asking = useRef<ReturnType<typeof setTimeout>>(undefined);
  // Without this, the timer could still navigate after the screen has gone.
  useEffect(() => () => clearTimeout(asking.current), []);
  const toggle = (id: string, isShown: boolean) => {
    // Each toggle cancels the pending question. If the pinned widget is shown and hidden again
    // after 200 ms, no selection opens.
    clearTimeout(asking.current);
    if (isShown) return arrangement.hide(id);
    arrangement.show(id);
    if (widgets.get(id)?.widgetType === 'Pinned')
      asking.current = setTimeout(() => selectNote(id), SELECT_NOTE_AFTER_MS);
  };

  // The chosen note is returned in the parameters. Remove it there, since the widget may be hidden later.
  const pinnedWidgetId = navigation.getParam('pinnedWidgetId');
  // The effect reads these through a ref, so it runs when a widget id arrives and not whenever
  // navigation or pin is a new object.
  const latest = useLatest({ navigation, pin: arrangement.pin });
  useEffect(() => {
    if (!pinnedWidgetId) return;
    const { navigation, pin } = latest.current;
    const id = navigation.getParam('selectedPinnedId');
    // Clearing the parameter makes the effect run once more, which ends at the check above. It
    // also lets a later choice for the same widget count as a change.
    navigation.setParams({ pinnedWidgetId: undefined });
    // If no note id came back, the widget keeps the note it had.
    if (id) pin(pinnedWidgetId, { id, label: navigation.getParam('selectedPinnedLabel', '') });
  }, [pinnedWidgetId, latest]);

  // Hands over the unsaved state: the shown widgets in their present order, each marked as
  // enabled, with the note currently chosen for it.
  const openPreview = () =>
    navigate('PreviewHomeStack', {
      background,
      widgets: shown.map((id) => {
        const widget = widgets.get(id)!;
        const note = arrangement.noteOf(widget);
        return { ...widget, isEnabled: true, contentProvider: note && { id: note.id, type: 'Note' } };
      }),
    });
  // Used for both groups. Only the widget toggled last counts as new, so a single row slides in
  // and takes the focus.
  const row = (id: string, isShown: boolean) => {
    const widget = widgets.get(id)!;
    return (
      <CustomizeWidgetRow
        widgetType={widget.widgetType}
        isShown={isShown}
        isNew={id === toggled}
        pinnedNote={arrangement.noteOf(widget)}
        onToggle={() => toggle(id, isShown)}
        onSelectNote={() => selectNote(id)}
      />
    );
  };
  // Used twice: above the hidden widgets, if there are any, and above the buttons at the end.
  const band = <Band style={styles.band} />;
  const textButton = (label: string, onPress: () => void) => (
    <Pressable role="button" onPress={onPress} style={styles.textButton}>
      <HalcyonText
        look="body"
        maxFontSizeMultiplier={barFontScale}
        style={[fonts.main.semiBold, { color: iconTintColor, textAlign: 'center' }]}
      >
        {label}
      </HalcyonText>
    </Pressable>
  );
  return (
    <ScrollView style={{ flex: 1, backgroundColor: rootBackgroundColor }}>
      <Pressable
        role="button"
        accessibilityLabel={text('changeBackgroundTitle')}
        onPress={() => navigate('ChangeBackgroundScreen')}
        style={styles.background}
      >
        {background && <HomePicture of={background} style={StyleSheet.absoluteFill} />}
        <View style={[StyleSheet.absoluteFill, styles.shade]} />
        <View style={styles.change}>
          <ImageIcon size={20} color="#FFFFFF" />
          <HalcyonText
            look="body"
            numberOfLines={2}
            // Larger text would reach beyond the dark part of the picture.
            maxFontSizeMultiplier={barFontScale}
            style={[fonts.main.semiBold, { flexShrink: 1, color: '#FFFFFF' }]}
          >
            {text('changeBackgroundTitle')}
          </HalcyonText>
        </View>
      </Pressable>
      <SortableRows
        ids={shown}
        onMove={arrangement.move}
        gripLabel={(id) => text('moveWidget', { WIDGET_TYPE: labelOf(widgets.get(id)!.widgetType) })}
        renderRow={(id) => row(id, true)}
      />
      {hidden.length > 0 && band}
      {hidden.map((id, i) => (
        <Fragment key={id}>
          {i > 0 && <CustomizeDivider isLightDivider />}
          {row(id, false)}
        </Fragment>
      ))}
      {band}
      {textButton(text('preview'), openPreview)}
      {serviceLevel && textButton(text('resetWidgets'), askToReset)}
    </ScrollView>
  );
}

/**
 * The background area has a minimum height, so larger text can stretch it, and overflow cuts the
 * picture off at the rounded corners.
 */
const styles = StyleSheet.create({
  background: {
    minHeight: 96,
    justifyContent: 'flex-end',
    marginHorizontal: space.lg,
    marginTop: space.xs,
    marginBottom: space.md,
    padding: space.md,
    borderRadius: corners.panel,
    overflow: 'hidden',
  },
  /** Darkens the picture behind the text. */
  shade: { backgroundImage: 'linear-gradient(transparent 25%, rgba(0, 0, 0, 0.58))' } as never,
  change: { flexDirection: 'row', alignItems: 'center', gap: space.sm },
  band: { height: 18, marginVertical: space.sm },
  textButton: {
    minHeight: 44,
    alignItems: 'center',
    justifyContent: 'center',
    paddingHorizontal: space.lg,
  },
});
