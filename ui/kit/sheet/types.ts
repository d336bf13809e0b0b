import type { ComponentType, ReactNode } from 'react';
import type { StyleProp, TextProps, TextStyle, ViewStyle } from 'react-native';
import type { PictureLike } from '../icons';

export interface ActionSheetOption {
  key: string | number;
  title?: string;
  /** A second text at the right. */
  subTitle?: string;
  image?: PictureLike;
  /** Overrides for the icon; its `tintColor` colours it. */
  imageStyle?: StyleProp<ViewStyle> | { tintColor?: string };
  /** A drawn element keeps its own colours. */
  disableImageTint?: boolean;
  textStyle?: StyleProp<TextStyle>;
  isDestructive?: boolean;
  isDisabled?: boolean;
  isSelected?: boolean;
  /** Ends a group. */
  isDivider?: boolean;
  /** The current value, at the row's end while it is collapsed. */
  selectedOption?: () => string | undefined;
  /** A press opens this area below the row instead of acting. */
  renderExpandedArea?: () => ReactNode;
  expandedAreaHeight?: () => number;
  /** Draws the whole row; calling `onPress` acts like a press on a plain one. */
  RowComponent?: ComponentType<{ onPress: () => void }>;
  /** Runs while the sheet is open; answering true closes it. */
  onPress?: () => unknown;
  /** Closes the sheet, and runs when it is gone. */
  onDismissAfterPress?: () => void;
  numberOfLines?: number;
  ellipsizeMode?: TextProps['ellipsizeMode'];
  testID?: string;
}

export interface ActionSheetSection {
  key: string;
  title?: string | null;
  data: readonly ActionSheetOption[];
}
