import { useContext } from 'react';
import { Text, View } from 'react-native';
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { applyTelemetryDestination } from '../../core/telemetry';
import { NoteCreationLessonsContext } from '../app/later';
import { MainStackContext, MainStackProvider } from '../app/MainStackContext';
import { AppNavigationNewNoteEditorContext } from '../app/NewNoteNavigation';
import { Navigator } from '../app/navigation/controller';
import { NavigationRoot } from '../app/navigation/library';
import { CadenzoContext, defaultProps } from '../data';
import { setHost, ThemeProvider } from '../kit';
import { testHost } from '../kit/testHost';
import { CreationButtonComponent } from './CreationButtonComponent';
import { discOf } from './NoteCreationAnimation';

const Menu = () => <Text testID="menu">{String(useContext(MainStackContext).isNewNoteButtonMenuOpen)}</Text>;

test('the main half begins a note and tells so; the arrow opens the menu, which a step back closes', async () => {
  const device = testHost();
  setHost(device.host);
  const recorded: string[] = [];
  const stop = applyTelemetryDestination({
    recordEvent: ({ action, label }) => void recorded.push(`${action} ${label}`),
  });
  const opened: unknown[] = [];
  const shown: unknown[] = [];
  const lessons = {
    afterFirstNote: { isEnabled: true, setAnimationAsShown: (result: unknown) => void shown.push(result) },
    afterSecondNote: { isEnabled: false, setAnimationAsShown() {} },
  };
  const screen = await render(
    <ThemeProvider themeName="Light">
      <NavigationRoot navigator={new Navigator({ Home: null })}>
        <AppNavigationNewNoteEditorContext.Consumer>
          {(actions) => (
            <AppNavigationNewNoteEditorContext.Provider
              value={{ ...actions, showNewNoteEditor: async (options) => void opened.push(options) }}
            >
              <NoteCreationLessonsContext.Provider value={lessons}>
                <MainStackProvider>
                  <Menu />
                  <View style={{ width: 390, height: 700 }}>
                    <CreationButtonComponent />
                  </View>
                </MainStackProvider>
              </NoteCreationLessonsContext.Provider>
            </AppNavigationNewNoteEditorContext.Provider>
          )}
        </AppNavigationNewNoteEditorContext.Consumer>
      </NavigationRoot>
    </ThemeProvider>,
  );
  await screen.getByTestId('new-note-button').click();
  expect(opened).toEqual([
    { noteViewEvent: { category: 'note', action: 'create-text', label: 'main-nav>new-note' } },
  ]);
  await expect.element(screen.getByText('Great! Now check out some other note types.')).toBeInTheDocument();

  await screen.getByRole('button', { name: 'New note options' }).click();
  await expect.element(screen.getByTestId('menu')).toHaveTextContent('true');
  await expect.element(screen.getByRole('menuitem', { name: 'Blank note' })).toBeVisible();
  expect(shown).toEqual([{ finished: true }]);
  expect(device.goBack()).toBe(true);
  await expect.element(screen.getByTestId('menu')).toHaveTextContent('false');
  expect(recorded).toEqual([
    'create-text create-button-split>quick-access',
    'create-text main-nav>new-note',
    'expand create-button-split',
    'dismiss create-button-split',
  ]);
  stop();
});

test('the arm of the experiment about the button is told once, as soon as the service has named it', async () => {
  setHost(testHost().host);
  const recorded: unknown[] = [];
  const stop = applyTelemetryDestination({ recordEvent: (event) => void recorded.push(event) });
  const navigator = new Navigator({ Home: null });
  const cadenzo = (props: object) => ({ cadenzoProps: { ...defaultProps, ...props } }) as never;
  const draw = (props: object) => (
    <ThemeProvider themeName="Light">
      <NavigationRoot navigator={navigator}>
        <CadenzoContext.Provider value={cadenzo(props)}>
          <CreationButtonComponent />
        </CadenzoContext.Provider>
      </NavigationRoot>
    </ThemeProvider>
  );
  const screen = await render(draw({}));
  expect(recorded).toEqual([]);
  for (const arm of ['A_Control', 'B_Default_Button'])
    await screen.rerender(
      draw({
        create_button_default_v10_6: {
          experiment_info: { experiment_name: 'Create_Button', arm_name: arm },
        },
      }),
    );
  expect(recorded).toEqual([{ category: 'split-test', action: 'Create_Button', label: 'A_Control' }]);
  stop();
});

test.each([
  ['a phone', { width: 400, height: 800 }, true, false, 0, 480],
  ['a phone with a long text', { width: 400, height: 800 }, true, false, 100, 2 * (94 + 57.6 + 100 + 76.8)],
  ['a tablet', { width: 1000, height: 800 }, false, false, 0, 640],
])('the disc of %s leaves room for its text and the button', (_, window, x, y, textHeight, diameter) => {
  const traits = { isHorizontalSizeCompact: x, isVerticalSizeCompact: y };
  expect(discOf(window, traits, 94, textHeight).diameter).toBeCloseTo(diameter);
});
