/*
 * Draws one person as a row: a picture, the name, an optional second line of text and whatever the
 * caller puts at the end. The content is built once and then placed in a plain view or in a
 * pressable one, so both kinds of row look the same. The divider belongs to the body and not to
 * the whole row, so it starts after the picture.
 */
import type { ReactNode } from 'react';
import { Pressable, StyleSheet, View } from 'react-native';
import {
  BreakableAddress,
  fonts,
  GrowingIcons,
  HalcyonText,
  ProfileImage,
  space,
  useFontScale,
  useTheme,
} from '../../kit';

interface Props {
  /**
   * Without effect once `picture` is anything but null or undefined.
   */
  photoUrl?: string | null;
  /** Takes the place of the photo. */
  picture?: ReactNode;
  /**
   * With an @ in it, it counts as an address and may take as many lines as it needs. Other names
   * are cut after two.
   */
  name: string;
  /** Left out when there is none. */
  email?: string;
  hasDivider?: boolean;
  onPress?: () => void;
  /** At the end of the row. */
  children?: ReactNode;
}
export function PersonRow({ photoUrl, picture, name, email, hasDivider = true, onPress, children }: Props) {
  const { list } = useTheme();
  // With large type, what stands at the end gets a line of its own.
  const leastWidth = 100 * useFontScale();
  // The body can wrap. At a font scale of 2 the texts ask for a width of 200, and children that
  // don't fit beside that move to the next line. The texts then grow over the space that is left.
  const content = (
    <>
      <View style={styles.picture}>
        <GrowingIcons>
          {picture ?? <ProfileImage source={photoUrl} circleSize={32} style={{}} />}
        </GrowingIcons>
      </View>
      <View
        style={[styles.body, hasDivider && { borderBottomWidth: 1, borderBottomColor: list.dividerColor }]}
      >
        <View style={[styles.texts, { flexBasis: leastWidth }]}>
          <HalcyonText
            look="body"
            numberOfLines={name.includes('@') ? undefined : 2}
            style={[fonts.main.semiBold, { color: list.titleColor }]}
          >
            <BreakableAddress>{name}</BreakableAddress>
          </HalcyonText>
          {email ? (
            // Only its end may tell two people apart.
            <HalcyonText look="detail" style={{ color: list.subtitleColor }}>
              <BreakableAddress>{email}</BreakableAddress>
            </HalcyonText>
          ) : null}
        </View>
        {children}
      </View>
    </>
  );
  // Without a handler the row has no button role and no highlight, so it doesn't promise an
  // action.
  if (!onPress) return <View style={styles.row}>{content}</View>;
  return (
    <Pressable
      role="button"
      onPress={onPress}
      style={({ pressed }) => [styles.row, pressed && { backgroundColor: list.highlightColor }]}
    >
      {content}
    </Pressable>
  );
}

const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', paddingStart: space.lg },
  picture: { marginEnd: space.md },
  body: {
    flex: 1,
    minHeight: 60,
    flexDirection: 'row',
    flexWrap: 'wrap',
    alignItems: 'center',
    alignContent: 'center',
    columnGap: space.sm,
    paddingVertical: space.sm,
    paddingEnd: space.lg,
  },
  texts: { flexGrow: 1, flexShrink: 1 },
});
