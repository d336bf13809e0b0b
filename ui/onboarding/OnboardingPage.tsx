import type { ReactNode } from 'react';
import { ScrollView, StyleSheet, View } from 'react-native';
import { balanced, column, HalcyonText, space, useSafeAreaInsets, useTheme } from '../kit';

interface Props {
  title?: string;
  children?: ReactNode;
  /** Stays in view while the rest scrolls. */
  foot: ReactNode;
  /** Gets the height of the page. On a wide window the page is a card, and lower than the window. */
  onHeight?(height: number): void;
}
/** A page over everything: a heading, what it is about, and the one thing to do. */
export function OnboardingPage({ title, children, foot, onHeight }: Props) {
  const { backgroundColor, textColor } = useTheme().personalizedOnboarding;
  const { top, bottom } = useSafeAreaInsets();
  return (
    <View
      style={[styles.page, { backgroundColor, paddingTop: top, paddingBottom: bottom }]}
      onLayout={({ nativeEvent }) => onHeight?.(nativeEvent.layout.height)}
    >
      <ScrollView showsVerticalScrollIndicator={false} contentContainerStyle={styles.content}>
        {title && (
          <HalcyonText role="heading" look="title" style={[styles.title, { color: textColor }]}>
            {title}
          </HalcyonText>
        )}
        {children}
      </ScrollView>
      <View style={styles.foot}>{foot}</View>
    </View>
  );
}

const styles = StyleSheet.create({
  page: { flex: 1 },
  content: { ...column, flexGrow: 1, paddingBottom: space.lg },
  title: { ...balanced, paddingHorizontal: space.xl, paddingTop: space.xxxl },
  foot: {
    ...column,
    paddingTop: space.sm,
    paddingBottom: space.xl,
  },
});
