/*
 * Draws the heading above a section of a space, in the capitals of the system's language, with an
 * action for a new notebook when a handler is given. The height comes from a hook of its own, so
 * that a list can reckon with the same number.
 */
import { View } from 'react-native';
import { getSystemLocale, textsOf } from '../../../i18n';
import { ListSectionHeader, NotebookIcon, space, useFontScale } from '../../../kit';

export const text = textsOf('Spaces');

/**
 * Grows with the font but never shrinks: a scale of 0.8 still gives 52, one of 1.5 gives 78.
 */
export const useSectionTitleHeight = () => 52 * Math.max(1, useFontScale());

interface Props {
  title: string;
  /** Stands at its end, for those who may. */
  onNewNotebook?: () => void;
}
export function SectionTitle({ title, onNewNotebook }: Props) {
  const height = useSectionTitleHeight();
  return (
    <View style={{ height, justifyContent: 'flex-end', paddingBottom: space.xs }}>
      <ListSectionHeader
        title={title.toLocaleUpperCase(getSystemLocale())}
        style={{ borderBottomWidth: 0 }}
        {...(onNewNotebook && {
          actionIcon: NotebookIcon,
          actionText: textsOf('Actions')('newNotebookActionTitle'),
          onActionPress: onNewNotebook,
          canCreateFolder: true,
        })}
      />
    </View>
  );
}
