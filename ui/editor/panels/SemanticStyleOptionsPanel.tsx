/*
 * Lists what can be done with one text style: apply it, update it or reset it. Every row emits its
 * kind together with the style that was passed in, and the panel keeps no state of its own, so the
 * owner has to act on the item and pass new props.
 */
import { Pressable, StyleSheet, View } from 'react-native';
import type { CommonEditorHeading } from '../../../pages/editor/protocol';
import { textsOf } from '../../i18n';
import { HalcyonText, useTheme } from '../../kit';
import { emitItem } from '../bars/events';

const text = textsOf('NoteEditor');
/**
 * The kind serves as React key and as the kind of the emitted item, so renaming one changes what
 * listeners receive.
 */
const rows = [
  { kind: 'apply-style', title: 'semanticStylesPanelApplyStyle' },
  { kind: 'update-style', title: 'semanticStylesPanelUpdateStyle' },
  { kind: 'reset-style', title: 'semanticStylesPanelResetStyle' },
] as const;

interface Props {
  owner: string;
  title?: string;
  currentSemanticStyle: CommonEditorHeading;
  /** The note has given the style a look of its own. */
  canResetStyle: boolean;
}
/**
 * The title is the style's name and is put into each row's text. The row's own title is a text
 * key, renamed to key below so that it doesn't hide this one.
 */
export function SemanticStyleOptionsPanel({ owner, title = '', currentSemanticStyle, canResetStyle }: Props) {
  const { formattingBar, disabledColor, textColor } = useTheme();
  return (
    <View>
      {rows.map(({ kind, title: key }, index) => {
        // Only resetting can be unavailable; applying and updating don't look at canResetStyle.
        const isDisabled = kind === 'reset-style' && !canResetStyle;
        return (
          <Pressable
            key={kind}
            role="button"
            disabled={isDisabled}
            onPress={() => emitItem(owner, { kind, semanticStyle: currentSemanticStyle })}
            style={[
              styles.row,
              index > 0 && { borderTopWidth: 1, borderTopColor: formattingBar.borderColor },
            ]}
          >
            <HalcyonText
              look="name"
              numberOfLines={1}
              style={{ color: isDisabled ? disabledColor : textColor }}
            >
              {text(key, { HEADER_STYLE: title })}
            </HalcyonText>
          </Pressable>
        );
      })}
    </View>
  );
}

const styles = StyleSheet.create({ row: { height: 51, justifyContent: 'center' } });
