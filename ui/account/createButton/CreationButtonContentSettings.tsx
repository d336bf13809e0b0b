/*
 * Lets people pick up to six actions for the creation button and numbers them in the order of the
 * presses. The choice is kept in local state, which starts from the stored one, and reaches the
 * preferences when it is saved. Saving also stores the style that came with the route, records the
 * events and closes the screen. Leaving in another way drops the changes to the actions.
 */
import { useState } from 'react';
import { View } from 'react-native';
import type { Screen } from '../../app/navigation/routes';
import { useBar } from '../../app/shell/useBar';
import { isButtonActionDisabled, isButtonActionHere } from '../../create';
import {
  ButtonAction,
  useCreateButtonSelectedActions,
  useCreationButtonSelectionPreference,
} from '../../data';
import { I18NTable, type TextKey, textsOf, translate } from '../../i18n';
import { CtaButton, HalcyonText, space, useNavigation, useTheme } from '../../kit';
import { SettingsList } from '../settings/SettingsList';
import { besideCards, SettingsButton } from './controls';
import { sendActionStoreEvents } from './events';

const text = textsOf('Settings');
/** So many find room in the smallest panel. */
const MAX_ITEMS = 6;

/**
 * This is the order on the screen, which has nothing to do with the order of the choice.
 */
const names: readonly [ButtonAction, TextKey<'MainNavigation'>][] = [
  [ButtonAction.NewNote, 'note'],
  [ButtonAction.Task, 'task'],
  [ButtonAction.TaskNote, 'taskNote'],
  [ButtonAction.Camera, 'camera'],
  [ButtonAction.Scan, 'scan'],
  [ButtonAction.Audio, 'newAudioNoteTitle'],
  [ButtonAction.Template, 'template'],
  [ButtonAction.Attachment, 'attach'],
  [ButtonAction.Sketch, 'sketch'],
];

/** What the creation button offers, in the order in which it is pressed here. */
export const CreationButtonContentSettings: Screen = () => {
  useBar({ title: text('createButton') });
  const { getParam, dismiss } = useNavigation<'CreationButtonContentSettings'>();
  const { list } = useTheme();
  const setStyle = useCreationButtonSelectionPreference(true);
  const [stored, store] = useCreateButtonSelectedActions();
  // The stored value counts at the first render. Later changes to it don't replace what has been
  // pressed here.
  const [chosen, setChosen] = useState(stored);
  // Taking one away moves the later ones up, and a new one goes to the end. From [NewNote,
  // Attachment], two presses on NewNote lead to [Attachment] and then to [Attachment, NewNote].
  const toggle = (action: ButtonAction) =>
    setChosen(chosen.includes(action) ? chosen.filter((other) => other !== action) : [...chosen, action]);
  const save = () => {
    setStyle(getParam('initalButtonSelection'));
    store(chosen);
    sendActionStoreEvents(chosen);
    dismiss();
  };
  return (
    <SettingsList>
      <View style={{ padding: space.lg, gap: space.xs }}>
        <HalcyonText role="heading" look="head" style={{ color: list.subtitleColor }}>
          {text('buttonActions')}
        </HalcyonText>
        <HalcyonText look="detail" style={{ color: list.subtitleColor }}>
          {text('tapToSelect', { MAX_ITEMS })}
        </HalcyonText>
      </View>
      <View style={{ flexDirection: 'row', flexWrap: 'wrap', paddingHorizontal: besideCards }}>
        {names
          .filter(([action]) => isButtonActionHere(action))
          .map(([action, name]) => {
            // It is -1 for an action that isn't chosen. The number passed on is then 0, which the
            // button doesn't show.
            const place = chosen.indexOf(action);
            const isSelected = place >= 0;
            // With six chosen, the others are disabled, but the chosen ones still take a press.
            // Otherwise nobody could swap one for another.
            const isDisabled = isButtonActionDisabled(action) || (!isSelected && chosen.length >= MAX_ITEMS);
            return (
              <SettingsButton
                key={action}
                text={translate(I18NTable.MainNavigation, name)}
                selected={isSelected}
                disabled={isDisabled}
                number={place + 1}
                onPress={() => {
                  // SettingsButton reports presses even when disabled, so without this check a
                  // seventh action could be added.
                  if (!isDisabled) toggle(action);
                }}
              />
            );
          })}
      </View>
      <CtaButton text={text('save')} onPress={save} style={{ margin: space.lg }} />
    </SettingsList>
  );
};
