/*
 * Draws the insert button at the start of the formatting bar, with a divider and the rest of the
 * bar beside it. The same `owner` goes to the hooks that listen for the paragraph's state and to
 * the event that a press emits, so button and editor must share it. A press asks for the insert
 * panel and passes on where the touch was.
 */
import { type ReactNode, useState } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import { textsOf } from '../../i18n';
import {
  ArrowDownIcon,
  barFontScale,
  HalcyonText,
  space,
  TooltipKeyboardAnchor,
  TooltipLocation,
  TooltipPosition,
  useTheme,
} from '../../kit';
import { emitItem, useParagraphContext, useRefreshedContext } from './events';
import { touchOf } from './FormattingBar';
import { useInsertButtonWidth, useIsBarShort } from './heights';
import { InsertIcon } from './icons';
import { FormattingBarItemKind } from './kinds';

const text = textsOf('NoteEditor');
const tooltipOffsets = { horizontal: 0, vertical: 10 };

interface Props {
  owner: string;
  insertDisabled?: boolean;
  /** The bar beside the button. */
  children?: ReactNode;
}

export function BarInsertItem({ owner, insertDisabled = false, children }: Props) {
  const { formattingBar } = useTheme();
  // The prop gives only the first value. Afterwards the paragraph's state decides.
  const [isDisabled, setDisabled] = useState(insertDisabled);
  useParagraphContext(owner, ({ enabled, isCodeBlock }) => {
    // Nothing can be inserted in a code block. A context that isn't enabled leaves the button as
    // it was, and a missing `isCodeBlock` counts as false.
    if (enabled) setDisabled(isCodeBlock === true);
  });
  useRefreshedContext(owner);
  const isShort = useIsBarShort();
  const width = useInsertButtonWidth();
  const title = text('formatbarInsertButtonTitle');
  const color = formattingBar.activeIconColor;
  // `aria-disabled` only announces the state, so the press handler checks it too. A short bar
  // shows just the icon; the label still names the button for screen readers.
  return (
    <View style={[styles.row, { backgroundColor: formattingBar.backgroundColor }]}>
      <TooltipKeyboardAnchor
        tooltipLocation={TooltipLocation.InsertButton}
        position={TooltipPosition.TopLeft}
        offsets={tooltipOffsets}
      >
        <Pressable
          role="button"
          aria-disabled={isDisabled}
          accessibilityLabel={title}
          onPress={(event) =>
            !isDisabled &&
            emitItem(owner, { kind: FormattingBarItemKind.InsertPanel, touchX: touchOf(event) })
          }
          style={[styles.button, { width }]}
        >
          <InsertIcon color={color} style={isDisabled && styles.off} />
          {isShort ? null : (
            <>
              <HalcyonText look="body" maxFontSizeMultiplier={barFontScale}>
                {title}
              </HalcyonText>
              <ArrowDownIcon size={16} />
            </>
          )}
        </Pressable>
      </TooltipKeyboardAnchor>
      <View style={[styles.divider, { backgroundColor: formattingBar.borderColor }]} />
      <View style={styles.rest}>{children}</View>
    </View>
  );
}

/**
 * `rest` takes the width that button and divider leave, and its `minWidth` of 0 lets it be
 * narrower than its content.
 */
const styles = StyleSheet.create({
  row: { flex: 1, flexDirection: 'row' },
  button: {
    height: '100%',
    minHeight: 48,
    flexDirection: 'row',
    alignItems: 'center',
    justifyContent: 'center',
    gap: space.xs,
  },
  off: { opacity: 0.5 },
  divider: { width: 1, alignSelf: 'stretch' },
  rest: { flex: 1, minWidth: 0 },
});
