import { Pressable, type StyleProp, StyleSheet, View, type ViewStyle } from 'react-native';
import { ButtonAction, featuresEnabled, useCreateButtonSelectedActions } from '../data';
import { I18NTable, translate } from '../i18n';
import {
  AttachmentIcon,
  CalendarIcon,
  CameraIcon,
  fonts,
  HalcyonText,
  type IconComponent,
  MicrophoneIcon,
  NoteIcon,
  ReminderIcon,
  ScanIcon,
  SketchIcon,
  TaskIcon,
  TasksIcon,
  TemplateIcon,
  useTheme,
  useTraitCollection,
} from '../kit';
import { isButtonActionHere, useCreateButtonActions } from './actions';

export const newNoteMenuRowHeight = 50;

interface Row {
  title: string;
  image: IconComponent;
}
const rows: Partial<Record<ButtonAction, Row>> = {
  [ButtonAction.NewNote]: { title: 'newNoteMenuItemTitle_NewBlankNote', image: NoteIcon },
  [ButtonAction.Scan]: { title: 'newNoteMenuItemTitle_NewScannedNote', image: ScanIcon },
  [ButtonAction.Camera]: { title: 'newNoteMenuItemTitle_NewCameraNote', image: CameraIcon },
  [ButtonAction.Attachment]: { title: 'newNoteMenuItemTitle_NewNoteWithAttachment', image: AttachmentIcon },
  [ButtonAction.Sketch]: { title: 'newNoteMenuItemTitle_NewInkNote', image: SketchIcon },
  [ButtonAction.Audio]: { title: 'newNoteMenuItemTitle_NewAudioNote', image: MicrophoneIcon },
  [ButtonAction.Reminder]: { title: 'newNoteMenuItemTitle_NewReminderNote', image: ReminderIcon },
  [ButtonAction.Task]: { title: 'newNoteMenuItemTitle_NewTask', image: TaskIcon },
  [ButtonAction.TaskNote]: { title: 'taskNote', image: TasksIcon },
  [ButtonAction.Template]: { title: 'template', image: TemplateIcon },
  [ButtonAction.Calendar]: { title: 'calendar', image: CalendarIcon },
};
const usualOrder: readonly ButtonAction[] = [
  featuresEnabled.tasks ? ButtonAction.Task : ButtonAction.Reminder,
  ButtonAction.Audio,
  ButtonAction.Sketch,
  ButtonAction.Attachment,
  ButtonAction.Camera,
  ButtonAction.Scan,
  ButtonAction.NewNote,
];

/** The user's own choice, or the usual one; the last row is the nearest to the button. */
export function menuActions(
  stored: readonly number[],
  isThere: (action: ButtonAction) => boolean = isButtonActionHere,
): ButtonAction[] {
  const wanted = (stored.length ? stored : usualOrder) as readonly ButtonAction[];
  return wanted.filter((action) => rows[action] && isThere(action));
}
export const useMenuActions = (): ButtonAction[] => menuActions(useCreateButtonSelectedActions()[0]);

export function SplitNoteMenu({
  onPressItem,
  style,
}: {
  onPressItem: () => void;
  style?: StyleProp<ViewStyle>;
}) {
  const actions = useMenuActions();
  const { isVerticalSizeCompact } = useTraitCollection();
  const { reminder, getActionInefficient } = useCreateButtonActions('create-button-split');
  const height = (newNoteMenuRowHeight * (actions.length + (actions.length % 2))) / 2;
  return (
    <View role="menu" style={[isVerticalSizeCompact && [styles.columns, { maxHeight: height }], style]}>
      {(isVerticalSizeCompact ? [...actions].reverse() : actions).map((action) => {
        const { title, image } = rows[action]!;
        return (
          <SplitNoteRow
            key={action}
            title={translate(I18NTable.MainNavigation, title)}
            image={image}
            onPress={() => {
              onPressItem();
              if (action === ButtonAction.Reminder) reminder();
              else getActionInefficient(action)();
            }}
          />
        );
      })}
    </View>
  );
}

export function SplitNoteRow({ title, image: Image, onPress }: Row & { onPress: () => void }) {
  const { newNoteMenu } = useTheme();
  return (
    <Pressable
      role="menuitem"
      onPress={onPress}
      style={({ pressed }) => [
        styles.row,
        { borderColor: newNoteMenu.dividerColor },
        pressed && { backgroundColor: newNoteMenu.rowHighlightColor },
      ]}
    >
      <Image color={newNoteMenu.textColor} />
      <HalcyonText
        numberOfLines={1}
        allowFontScaling={false}
        style={[fonts.main.semiBold, { fontSize: fonts.md, color: newNoteMenu.textColor }]}
      >
        {title}
      </HalcyonText>
    </Pressable>
  );
}

const styles = StyleSheet.create({
  columns: { maxWidth: 600, flexDirection: 'column-reverse' as 'column', flexWrap: 'wrap' },
  row: {
    height: newNoteMenuRowHeight,
    minWidth: 211,
    flexDirection: 'row',
    alignItems: 'center',
    gap: 14,
    paddingHorizontal: 18,
    borderTopWidth: 1,
    borderRightWidth: 1,
  },
});
