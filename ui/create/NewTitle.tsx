/*
 * Lays a plus beside one line of text, both in the button's title colour and both given
 * barFontScale as the limit of their growth.
 */
import type { LayoutChangeEvent } from 'react-native';
import { barFontScale, fonts, GrowingIcons, HalcyonText, PlusIcon, useTheme } from '../kit';

interface Props {
  /**
   * Reports the size of the words without the plus; SplitNoteButton compares that width with its
   * limit for a title.
   */
  onLayout?: (event: LayoutChangeEvent) => void;
  children: string;
}
/** The plus and the words of the button that everything new begins with. */
export function NewTitle({ onLayout, children }: Props) {
  const { titleColor } = useTheme().newNoteButton;
  return (
    <GrowingIcons most={barFontScale}>
      <PlusIcon size={20} color={titleColor} />
      <HalcyonText
        numberOfLines={1}
        maxFontSizeMultiplier={barFontScale}
        look="name"
        style={[fonts.main.semiBold, { color: titleColor }]}
        onLayout={onLayout}
      >
        {children}
      </HalcyonText>
    </GrowingIcons>
  );
}
