/*
 * Renders each gallery page in a browser, once per theme, and expects faults to return an empty
 * list for the element marked "page". The cases come from the keys of controlPages, so nine pages
 * make eighteen tests.
 */
import { useContext } from 'react';
import { View } from 'react-native';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { setHost, ThemeContext, ThemeProvider } from '..';
import { testHost } from '../testHost';
import { wait } from '../testScreen';
import { controlPages } from './controls';
import { faults } from './faults';

/**
 * A component of its own because it reads ThemeContext, which has to happen below the
 * ThemeProvider that the test renders.
 */
function Ground({ name }: { name: string }) {
  const { theme } = useContext(ThemeContext);
  const Page = controlPages[name]!;
  return (
    <View testID="page" style={{ width: 390, height: 844, backgroundColor: theme.bgPrimaryColor }}>
      <Page />
    </View>
  );
}

test.each(Object.keys(controlPages).flatMap((name) => [[name, 'Light'] as const, [name, 'Dark'] as const]))(
  'every control of %s can be read, named and touched: %s',
  async (name, theme) => {
    setHost(testHost().host);
    const screen = await render(
      <ThemeProvider themeName={theme}>
        <Ground name={name} />
      </ThemeProvider>,
    );
    await wait(300);
    expect(faults(screen.getByTestId('page').element())).toEqual([]);
  },
);
