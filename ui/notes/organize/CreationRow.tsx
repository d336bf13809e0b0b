/*
 * Draws a pressable row that offers to create something under a given name. The message is cut at
 * its markers, each marker is replaced by the name in bold, and the pieces are shown as one text
 * of at most two lines. Only the text area takes the press and carries the divider, not the icon
 * before it.
 */
import { useMemo } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import {
  fonts,
  GrowingIcons,
  HalcyonText,
  type IconComponent,
  PlusIcon,
  space,
  usePlaceRowHeight,
  useTheme,
} from '../../kit';

interface Props {
  tagName: string;
  /** The name takes the place of every marker in it. */
  message: string;
  onPress(): void;
  Icon?: IconComponent;
  /** Further rows follow. */
  showDivider?: boolean;
}
/** Creates what has this name. */
export function CreationRow({ tagName, message, onPress, Icon = PlusIcon, showDivider = false }: Props) {
  const { list } = useTheme();
  const { creationTitleColor: color, dividerColor } = list;
  const minHeight = usePlaceRowHeight();
  // The capturing group makes split keep the markers, which therefore stand at the odd places.
  // "Create ${name} now" gives "Create ", "${name}" and " now", so place 1 becomes the name. A
  // marker at the very start still has an empty piece before it, which keeps this rule true.
  const pieces = useMemo(
    () =>
      message.split(/(\$\{\w+\})/).map((piece, place) =>
        place % 2 ? (
          // biome-ignore lint/suspicious/noArrayIndexKey: pieces of one text
          <HalcyonText key={place} style={fonts.main.bold}>
            {tagName}
          </HalcyonText>
        ) : (
          piece
        ),
      ),
    [message, tagName],
  );
  return (
    <View style={styles.row}>
      <GrowingIcons>
        <Icon color={color} />
      </GrowingIcons>
      <Pressable
        role="button"
        onPress={onPress}
        style={[
          styles.press,
          { minHeight },
          showDivider && { borderBottomWidth: 1, borderBottomColor: dividerColor },
        ]}
      >
        <HalcyonText look="name" numberOfLines={2} style={{ color }}>
          {pieces}
        </HalcyonText>
      </Pressable>
    </View>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', marginStart: space.lg },
  press: {
    flex: 1,
    justifyContent: 'center',
    marginStart: space.lg,
    paddingEnd: space.lg,
  },
});
