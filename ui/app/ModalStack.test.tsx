/*
 * Checks in a browser that the modal frame copes with the keyboard and with early focus. One test
 * renders the frame alone in two window sizes, types into it, shrinks the viewport as a keyboard
 * would, and expects the same size classes and text. The other pushes a modal route through a real
 * Navigator and measures where the card comes to rest. Both set a test host before they render.
 */
import { Text, TextInput, View } from 'react-native';
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { testHost } from '../base/testHost';
import { setHost, ThemeProvider, TraitCollectionProvider, useTraitCollection } from '../kit';
import { wait } from '../kit/testScreen';
import { createModalStackNavigator } from './ModalStack';
import { Navigator } from './navigation/controller';
import { NavigationRoot, NavigatorLevel } from './navigation/library';
import { namesOf, type RouteTable } from './navigation/routes';

// The viewport outlives a test, so the wide one would otherwise carry over into the next.
afterEach(() => page.viewport(390, 844));

/**
 * The frame is reached through the factory, as it is not exported itself. An empty Form route is
 * enough, because the frame only looks for a dialogTestID in the first one.
 */
const config = createModalStackNavigator({ Form: {} }).navigator!;
const Card = config.View!;
const Kind = () => {
  const { isHorizontalSizeCompact, isVerticalSizeCompact } = useTraitCollection();
  return <Text testID="kind">{[isHorizontalSizeCompact, isVerticalSizeCompact].join()}</Text>;
};

test.each([
  ['phone', 390, 844, 'true,false'],
  ['tablet', 1024, 768, 'false,false'],
])(
  'a %s stays one while somebody types, and a form in a card keeps its text',
  async (_, width, height, kind) => {
    const device = testHost();
    setHost(device.host);
    await page.viewport(width, height);
    const { getByTestId, getByPlaceholder } = await render(
      <ThemeProvider themeName="Light">
        <TraitCollectionProvider>
          <Kind />
          <View style={{ width, height: 350 }}>
            <Card navigation={{} as never} config={config}>
              <TextInput placeholder="Name" />
            </Card>
          </View>
        </TraitCollectionProvider>
      </ThemeProvider>,
    );
    await expect.element(getByTestId('kind')).toHaveTextContent(kind);
    const field = getByPlaceholder('Name');
    await userEvent.fill(field, 'Groceries');
    // The window loses exactly the height that the keyboard then reports: 844 - 400 = 444 on the
    // phone, 768 - 400 = 368 on the tablet.
    await page.viewport(width, 400);
    device.showKeyboard(height - 400, 0);
    // The checks below pass as soon as they match once. Without this pause they could succeed
    // before the resize has had its effect.
    await wait(200);
    await expect.element(getByTestId('kind')).toHaveTextContent(kind);
    await expect.element(field).toHaveValue('Groceries');
  },
);

const Field = () => <TextInput autoFocus placeholder="Name" />;
test('a card comes up whole, also when its field takes the focus at once', async () => {
  setHost(testHost().host);
  await page.viewport(1024, 768);
  const routes: RouteTable = {
    List: { getScreen: () => () => <Text>Notes</Text> },
    Form: { ...createModalStackNavigator({ Name: { getScreen: () => Field } }), transition: 'transparent' },
  };
  const navigator = new Navigator(namesOf(routes));
  const { getByPlaceholder, getByText } = await render(
    <ThemeProvider themeName="Light">
      <TraitCollectionProvider>
        <View style={{ height: 768 }}>
          <NavigationRoot navigator={navigator}>
            <NavigatorLevel config={{ routes }} />
          </NavigationRoot>
        </View>
      </TraitCollectionProvider>
    </ThemeProvider>,
  );
  await expect.element(getByText('Notes')).toBeVisible();
  // The cast lets push accept a route name from this test's own table.
  (navigator.root.push as (name: string) => void)('Form');
  await expect.element(getByPlaceholder('Name')).toHaveFocus();
  // The card rises for 700 ms, so after 900 ms it is measured at rest and not on its way.
  await wait(900);
  expect(getByPlaceholder('Name').element().getBoundingClientRect().top).toBeGreaterThan(0);
});
