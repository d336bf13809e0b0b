import { Text, TextInput, View } from 'react-native';
import { afterEach, expect, test } from 'vitest';
import { page, userEvent } from 'vitest/browser';
import { render } from 'vitest-browser-react';
import { testHost } from '../base/testHost';
import { setHost, ThemeProvider, TraitCollectionProvider, useTraitCollection } from '../kit';
import { wait } from '../kit/testScreen';
import { createModalStackNavigator } from './ModalStack';

afterEach(() => page.viewport(390, 844));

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
    await page.viewport(width, 400);
    device.showKeyboard(height - 400, 0);
    await wait(200);
    await expect.element(getByTestId('kind')).toHaveTextContent(kind);
    await expect.element(field).toHaveValue('Groceries');
  },
);
