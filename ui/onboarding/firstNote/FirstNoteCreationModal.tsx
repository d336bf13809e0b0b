import { View } from 'react-native';
import { type TextKey, textsOf } from '../../i18n';
import { FixedContentModalFullScreen1Btn, SettingsRow } from '../../kit';
import { MICROTEMPLATE_IDS } from '../microtemplates/microtemplates';

const text = textsOf('Microtemplates');

const choices: readonly [id: string, title: TextKey<'Microtemplates'>, use: TextKey<'Microtemplates'>][] = [
  [MICROTEMPLATE_IDS.TODO_LIST, 'todoNote', 'todoNoteDescription'],
  [MICROTEMPLATE_IDS.IDEA_NOTE, 'ideaNote', 'ideaNoteDescription'],
  [MICROTEMPLATE_IDS.MEETING_NOTE, 'meetingNoteList', 'meetingNoteDescription'],
];

interface Props {
  visible: boolean;
  /** With the microtemplate that was chosen; without one, the note begins empty. */
  onCtaTap(microtemplate?: string): void;
}
/** Helps over the empty page: offers what a first note could be. */
export const FirstNoteCreationModal = ({ visible, onCtaTap }: Props) => (
  <FixedContentModalFullScreen1Btn
    visible={visible}
    headerText={text('modalTitle')}
    ctaText={text('blankNoteCallToAction')}
    onCtaTap={() => onCtaTap()}
    renderContent={() => (
      <View style={{ alignSelf: 'stretch' }}>
        {choices.map(([id, title, use]) => (
          <SettingsRow
            key={id}
            text={text(title)}
            subText={text(use)}
            showRightArrow
            onPress={() => onCtaTap(id)}
          />
        ))}
      </View>
    )}
  />
);
