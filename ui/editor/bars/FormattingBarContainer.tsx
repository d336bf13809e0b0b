/*
 * Puts the formatting bar together with the strip of templates that lies above it. The strip
 * appears only for an empty note, when it is enabled and the window isn't vertically compact. Both
 * send their events to the same owner.
 */
import { StyleSheet, View } from 'react-native';
import { useTheme, useTraitCollection } from '../../kit';
import { FormattingBar, type FormattingBarProps } from './FormattingBar';
import { useInsertButtonWidth } from './heights';
import { MicrotemplateToolbar } from './templates/MicrotemplateToolbar';
import { useInteractionLock } from './useInteractionLock';

interface Props extends Omit<FormattingBarProps, 'interactionsDisabled'> {
  isEmptyNote?: boolean;
  isMicrotemplateToolbarEnabled?: boolean;
}

/** The tools, and above them the templates for a note that is still empty. */
export function FormattingBarContainer({
  isEmptyNote = false,
  isMicrotemplateToolbarEnabled = false,
  ...bar
}: Props) {
  // Takes the place of the prop that Props leaves out, so callers can't set the lock themselves.
  // It is passed to the tools, not to the templates.
  const isLocked = useInteractionLock();
  const { formattingBar } = useTheme();
  const { isVerticalSizeCompact } = useTraitCollection();
  // The strip begins to the left of this container by this width and one more: 48 gives a start of
  // -49.
  const insertButtonWidth = useInsertButtonWidth();
  return (
    <>
      {isEmptyNote && isMicrotemplateToolbarEnabled && !isVerticalSizeCompact ? (
        <View
          style={[
            styles.templates,
            { start: -insertButtonWidth - 1, borderTopColor: formattingBar.borderColor },
            { borderBottomColor: formattingBar.borderColor },
          ]}
        >
          <MicrotemplateToolbar owner={bar.owner} />
        </View>
      ) : null}
      <FormattingBar {...bar} interactionsDisabled={isLocked} />
    </>
  );
}

const styles = StyleSheet.create({
  /** Over the whole width of the bar, the insert button's place too. */
  templates: { position: 'absolute', end: 0, bottom: '100%', borderTopWidth: 1, borderBottomWidth: 1 },
});
