/*
 * Lets the user choose one note and hands it on when the button in the bar is pressed. The chosen
 * note and the open notebook are state here; `SelectNoteList` shows them and reports presses to
 * `choose` and `reset`. `finish` then takes one of three ways: back to the customize screen with
 * the choice, pinning the note at once, or calling the opener's `onPressDone`.
 */
import { useState } from 'react';
import { View } from 'react-native';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { recordClientEvent } from '../../data';
import { I18NTable, textsOf, translate } from '../../i18n';
import { HeaderTextButton, HeaderTitleAnimated, useBackHandler, useNavigation, useTheme } from '../../kit';
import { pinNote } from '../options/pinning';
import type { SelectNoteParams } from './feature';
import { SelectNoteList } from './SelectNoteList';

const text = textsOf('Home');

/**
 * In pin mode `screenTitle` is ignored.
 */
const titleOf = ({ isPinModeEnabled, showReplaceTitle, screenTitle = '' }: SelectNoteParams): string =>
  isPinModeEnabled ? text(showReplaceTitle ? 'replacePinnedNote' : 'selectNoteToPin') : screenTitle;
const buttonOf = ({ isPinModeEnabled, isCustomizeMode }: SelectNoteParams): string =>
  isPinModeEnabled
    ? text(isCustomizeMode ? 'selectButtonLabel' : 'pinButtonLabel')
    : translate(I18NTable.HalcyonUIComponents, 'doneButton');

interface Chosen {
  id: string;
  label?: string;
  notebookId?: string;
}

/** One note, out of the places that hold notes or by its title. */
export const SelectNoteScreen: Screen = () => {
  const navigation = useNavigation<'SelectNoteStack'>();
  const params = (navigation.state.params ?? {}) as SelectNoteParams;
  const { pinnedNoteID, isPinModeEnabled, isCustomizeMode } = params;
  // A note preselected by the opener has only its id. Its label stays unknown until it is pressed,
  // and `pinChosen` then passes on an empty one.
  const [chosen, setChosen] = useState<Chosen | undefined>(
    params.selectedNoteId ? { id: params.selectedNoteId } : undefined,
  );
  // The parameter is only the starting value. The open stack and space, in contrast, are handed
  // straight from the parameters to the list.
  const [expandedNotebookId, setExpandedNotebookId] = useState(params.expandedNotebookID);
  useBackHandler(true, () => navigation.pop());

  const reset = () => {
    setChosen(undefined);
    setExpandedNotebookId(undefined);
  };
  const choose = (id: string, label: string, notebookId?: string) => {
    // A press on the note that is already pinned changes nothing, not even an earlier choice.
    if (id === pinnedNoteID) return;
    // With `isDeselectDisabled` a second press falls through and sets the same note again, this
    // time with its label and notebook.
    if (id === chosen?.id && !params.isDeselectDisabled) return reset();
    setChosen({ id, label, notebookId });
    // Without a notebook id this closes the notebook that was open.
    setExpandedNotebookId(notebookId);
  };

  const pinChosen = async ({ id, label = '' }: Chosen) => {
    recordClientEvent({
      category: 'home',
      action: 'home-widget',
      label: 'home-widget-pinnednote>done-with-pin',
      widgetType: 'PinnedNote',
    });
    // Nothing is pinned on this way; the choice only travels on as route parameters.
    if (isCustomizeMode) {
      const choice = { selectedPinnedId: id, selectedPinnedLabel: label };
      navigation.navigate('HomeCustomizeScreen', { ...choice, pinnedWidgetId: params.pinnedWidgetId });
      return;
    }
    // Leaves before the pinning starts, so the user does not wait for it.
    navigation.pop();
    // Replaces the pinned note, if there is one.
    await pinNote(id);
  };
  const finish = () => {
    if (!chosen) return;
    // Outside pin mode the screen does not close itself; that is up to `onPressDone`.
    if (isPinModeEnabled) void pinChosen(chosen);
    else params.onPressDone?.(chosen.id);
  };

  // The button's second condition covers an opener that preselects the pinned note, which `choose`
  // would refuse. Outside pin mode any chosen note will do.
  useBar({
    title: <HeaderTitleAnimated hasLeftButton title={titleOf(params)} />,
    leading: 'cancel',
    buttons: (
      <HeaderTextButton
        isBold
        disabled={!chosen || (isPinModeEnabled === true && chosen.id === pinnedNoteID)}
        onPress={finish}
      >
        {buttonOf(params)}
      </HeaderTextButton>
    ),
    isList: true,
  });
  return (
    <View style={{ flex: 1, backgroundColor: useTheme().bgPrimaryColor }}>
      <SelectNoteList
        selectedNoteId={chosen?.id}
        setSelectedNote={choose}
        resetSelectedItem={reset}
        expandedNotebookId={expandedNotebookId}
        expandedStackId={params.expandedStackID}
        expandedSpaceId={params.expandedSpaceID}
        pinnedNoteId={pinnedNoteID}
        headerTitle={titleOf(params)}
        disableViewOnlyNotes={params.disableViewOnlyNotes}
        isNewNoteButtonEnabled={params.isNewNoteButtonEnabled}
        onPressNewNote={params.onPressNewNote}
      />
    </View>
  );
};
