/*
 * Draws the area above the keyboard: tabs when there is more than one bar, the insert button, and
 * the chosen bar. The outer component supplies the providers, and the inner one remembers which
 * tab is chosen. Choosing a tab is also reported to the owner of the formatting bar.
 */
import { useContext, useLayoutEffect, useState } from 'react';
import { StyleSheet, View } from 'react-native';
import {
  OrbletKeyboardProvider,
  ThemeContext,
  ThemeName,
  ThemeProvider,
  TraitCollectionProvider,
  useTheme,
} from '../../kit';
import { MicrotemplateKeyboardProvider } from '../../onboarding/microtemplates/MicrotemplateKeyboardProvider';
import { BarInsertItem } from './BarInsertItem';
import { Bar, type BarInfo } from './barTable';
import { emitItem } from './events';
import { FormattingBarItemKind } from './kinds';
import { TabsObjectBar } from './TabsObjectBar';

interface KeyboardAreaProps {
  barInfo: readonly BarInfo[];
  formattingBarOwner: string;
  insertDisabled: boolean;
  /** The bar whose tab is chosen at first. */
  initialTabName: string;
  themeName?: ThemeName;
  isDark: boolean;
  /**
   * Comes from the caller and has to match the number of bars; it is not measured here.
   */
  height: number;
}

/** Everything above the keyboard. It may be drawn as a root of its own, without the app's providers, so it has its own. */
export function KeyboardAreaContainer({ themeName, isDark, ...area }: KeyboardAreaProps) {
  return (
    <TraitCollectionProvider>
      <OrbletKeyboardProvider>
        <MicrotemplateKeyboardProvider>
          <ThemeProvider themeName={themeName} isDark={isDark}>
            <ThemeFollower isDark={isDark} />
            <KeyboardArea {...area} />
          </ThemeProvider>
        </MicrotemplateKeyboardProvider>
      </OrbletKeyboardProvider>
    </TraitCollectionProvider>
  );
}

/** Changes the theme of existing bars. New bars would begin with their first tool again. */
function ThemeFollower({ isDark }: { isDark: boolean }) {
  const { theme, changeTheme } = useContext(ThemeContext);
  const wanted = isDark ? ThemeName.Dark : ThemeName.Light;
  // A layout effect runs before the screen is painted, so the old colours don't flash. The
  // comparison ends the cycle once the theme is the wanted one.
  useLayoutEffect(() => {
    if (theme.name !== wanted) changeTheme(wanted);
  }, [theme.name, wanted, changeTheme]);
  return null;
}

function KeyboardArea({
  barInfo,
  formattingBarOwner,
  insertDisabled,
  initialTabName,
  height,
}: Omit<KeyboardAreaProps, 'themeName' | 'isDark'>) {
  const { formattingBar } = useTheme();
  // Worked out once, when the area is first drawn. A later initialTabName has no effect on it. An
  // unknown or empty name gives -1, which becomes 0, the first tab.
  const [selected, setSelected] = useState(() =>
    Math.max(
      0,
      barInfo.findIndex(({ barName }) => barName === initialTabName),
    ),
  );
  const tabNames = barInfo.map(({ barName }) => barName);
  const selectTab = (index: number) => {
    // The owner gets the name and not the index, because an index means something else as soon as
    // the row of bars changes.
    const options = { tabName: tabNames[index] };
    emitItem(formattingBarOwner, { kind: FormattingBarItemKind.SelectFormatTab, options });
    setSelected(index);
  };
  // Undefined when the row is empty. The insert button's wrapper is then drawn with no bar inside.
  const bar = barInfo[selected];
  return (
    <View style={[styles.area, { height, backgroundColor: formattingBar.backgroundColor }]}>
      {barInfo.length > 1 ? (
        <TabsObjectBar tabNames={tabNames} currentTabIndex={selected} selectNewTab={selectTab} />
      ) : null}
      <BarInsertItem owner={formattingBarOwner} insertDisabled={insertDisabled}>
        {bar && <Bar name={bar.barName} props={bar.initialProps} />}
      </BarInsertItem>
    </View>
  );
}

const styles = StyleSheet.create({ area: { width: '100%' } });
