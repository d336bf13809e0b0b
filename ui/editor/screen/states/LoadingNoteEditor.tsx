import { ActivityIndicator, StyleSheet, View } from 'react-native';
import { useDelay } from '../../../data';
import { column, fonts, HalcyonText, looks, space, useFontScale, useTheme } from '../../../kit';

const SPINNER_DELAY_MS = 2000;

/**
 * Covers the page until it shows the note. Everything that is known already is at the same place as later in the page, so
 * only the text is added.
 */
export function LoadingNoteEditor({ title, place }: { title?: string; place?: string }) {
  const { noteEditor, spinnerColor } = useTheme();
  const scale = useFontScale();
  const isLong = useDelay(SPINNER_DELAY_MS);
  return (
    <View style={[StyleSheet.absoluteFill, styles.cover, { backgroundColor: noteEditor.backgroundColor }]}>
      {title !== undefined ? (
        <View style={column}>
          <HalcyonText
            look="detail"
            numberOfLines={1}
            style={{ color: noteEditor.headerTextColor, height: 31 * scale, paddingStart: 21 * scale }}
          >
            {place}
          </HalcyonText>
          <HalcyonText style={[fonts.main.semiBold, looks.title, { color: noteEditor.textColor }]}>
            {title}
          </HalcyonText>
        </View>
      ) : null}
      {isLong ? (
        <View style={styles.middle}>
          <ActivityIndicator size="large" color={spinnerColor} />
        </View>
      ) : null}
    </View>
  );
}
/** Where the page draws the head of the note. */
const headTop = 9;

const styles = StyleSheet.create({
  cover: { paddingHorizontal: space.lg, paddingTop: headTop },
  middle: { flex: 1, alignItems: 'center', justifyContent: 'center' },
});
