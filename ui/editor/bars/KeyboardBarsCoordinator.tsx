/*
 * Draws the bars for the current selection above the keyboard and, while an input bar stands in
 * for the keyboard, that one below them. After a draw, one effect compares the input bar with the
 * one before, to put the keyboard away or bring it back, and another reports whether there are
 * bars or an input bar. The height of the area follows from the number of bars.
 */
import { type ComponentProps, useEffect, useRef } from 'react';
import { View } from 'react-native';
import {
  HidableView,
  host,
  OrbletKeyboardProvider,
  type ThemeName,
  useTheme,
  useTraitCollection,
} from '../../kit';
import { MicrotemplateKeyboardProvider } from '../../onboarding/microtemplates/MicrotemplateKeyboardProvider';
import { Bar, type BarInfo } from './barTable';
import { emitItem, keyboardBarsCoordinatorOwner } from './events';
import { doubleObjectBarHeight, singleObjectBarHeight } from './heights';
import { KeyboardAreaContainer } from './KeyboardAreaContainer';

interface InputBar {
  name: string;
  initialProps: BarInfo['initialProps'];
  height: number;
}
interface Props {
  accessoryBars?: { barInfo: readonly BarInfo[]; insertDisabled?: boolean };
  /** Shown instead of the keyboard. */
  inputBar?: InputBar;
  isKeyboardOpen?: boolean;
  formattingBarOwner?: string;
  initialTabName?: string;
  themeName?: ThemeName;
  isDark?: boolean;
}

/** If the keyboard doesn't contain the bars, they are at the bottom of the editor. */
export function KeyboardBarsCoordinator({
  accessoryBars,
  inputBar: givenInputBar,
  isKeyboardOpen = false,
  formattingBarOwner = '',
  initialTabName = '',
  themeName,
  isDark = false,
}: Props) {
  const { noteEditor } = useTheme();
  const { isExternalKeyboard } = useTraitCollection();
  const barInfo = accessoryBars?.barInfo ?? [];
  const hasBars = barInfo.length > 0;
  // A height of 0 or less counts as no input bar at all, so the effects below treat it as gone.
  const inputBar = givenInputBar && givenInputBar.height > 0 ? givenInputBar : undefined;

  const previous = useRef<InputBar>(undefined);
  // biome-ignore lint/correctness/useExhaustiveDependencies: new bars count as a change as well
  useEffect(() => {
    const before = previous.current;
    previous.current = inputBar;
    // Only coming and going count: one input bar replaced by another does neither. If no bars are
    // left when it goes, the keyboard stays away.
    if (!before && inputBar) host().keyboardHelper.hideKeyboard();
    else if (before && !inputBar && hasBars) host().keyboardHelper.showKeyboard();
  }, [accessoryBars, inputBar]);
  // biome-ignore lint/correctness/useExhaustiveDependencies: it is told of each change of the bars
  useEffect(
    () =>
      emitItem(keyboardBarsCoordinatorOwner, {
        isAndroidPseudoKeyboardShowing: hasBars || inputBar !== undefined,
      }),
    [accessoryBars, inputBar],
  );

  // Without bars nothing is drawn, even if there is an input bar. The effects stand above this
  // return because hooks must run in the same order on each draw.
  if (!hasBars || (!inputBar && !isKeyboardOpen && !isExternalKeyboard))
    return <HidableView visible={false} style={{ height: 0 }} />;
  // Indexed by the number of bars, which is at least 1 here: one gives the single height, and 2 or
  // more run past the end of the array to the double height.
  const heights = [0, singleObjectBarHeight];
  const height = heights[barInfo.length] ?? doubleObjectBarHeight;
  const area: ComponentProps<typeof KeyboardAreaContainer> = {
    barInfo,
    formattingBarOwner,
    insertDisabled: accessoryBars?.insertDisabled ?? false,
    initialTabName,
    themeName,
    isDark,
    height,
  };
  // Other bars or another initial tab make a new key, such as
  // 'LinkObjectBar:FormattingBar:LinkObjectBar', so the area is mounted afresh and loses its
  // state. Changed properties alone keep it.
  const key = [initialTabName, ...barInfo.map(({ barName }) => barName)].join(':');
  return (
    <OrbletKeyboardProvider>
      <MicrotemplateKeyboardProvider>
        <View style={{ backgroundColor: noteEditor.backgroundColor }}>
          <HidableView style={{ height }}>
            <KeyboardAreaContainer key={key} {...area} />
          </HidableView>
          {inputBar && !isKeyboardOpen ? (
            <HidableView style={{ height: inputBar.height }}>
              <Bar name={inputBar.name} props={inputBar.initialProps} />
            </HidableView>
          ) : null}
        </View>
      </MicrotemplateKeyboardProvider>
    </OrbletKeyboardProvider>
  );
}
