/**
 * A screen tells the bar above it its title and its buttons, and tells it again whenever it is drawn:
 *
 * ```tsx
 * export const TagNaming: Screen = () => {
 *   const [name, setName] = useState('');
 *   useBar({
 *     title: text('newTag'),
 *     leading: 'cancel',
 *     buttons: <DoneButton disabled={!name} onPress={() => save(name)} />,
 *   });
 *   return <NameField value={name} onChangeText={setName} />;
 * };
 * ```
 * - Buttons are the kit's: `DoneButton`, `SaveButton`, `HeaderTextButton`, `HeaderImageButton`, `OverflowButton`; several go
 *   into a fragment. They use the screen's own state and functions. Nothing is put into parameters for the bar.
 * - `useBar(null)` leaves the bar out, for screens that draw their own or none.
 * - Call it once in a screen, before any early `return`: until a screen has told anything, and after the component that
 *   did so is gone, the bar has the way back alone.
 * - It makes room for a search in the screen.
 * - Only the bar is drawn again when something changes in it, and both appear in the same frame.
 * - In tests, `BarFrame` from `ui/app/navigation/BarFrame` shows a screen under its bar.
 */
import { createContext, type ReactElement, type ReactNode, useContext, useLayoutEffect } from 'react';
import { createStore } from '../../kit';

export interface BarOptions {
  /** An element fills the place between the buttons. */
  title?: string | ReactElement;
  /**
   * How the screen is left. `back` shows only where there is something to go back to, `cancel` leaves the screen and `close`
   * the whole card that it is in.
   */
  leading?: 'back' | 'cancel' | 'close' | 'none' | ReactElement;
  /** What `cancel` and `close` do instead. */
  onLeave?: () => void;
  /** At the other end. */
  buttons?: ReactNode;
  /**
   * Also shows the title in large letters above the first row, where `TitledList` draws it. The bar shows it once that has
   * scrolled away.
   */
  hasLargeTitle?: boolean;
  /** Lists aren't wider than is comfortable to read. All screens with a large title are lists. */
  isList?: boolean;
}
/** Undefined until the screen is drawn. */
export type Bar = BarOptions | null | undefined;

export const createBar = () => createStore<Bar>(undefined);
export const BarContext = createContext(createBar());

function isSame(a: Bar, b: Bar): boolean {
  if (!a || !b) return a === b;
  const names = Object.keys({ ...a, ...b }) as (keyof BarOptions)[];
  return names.every((name) => Object.is(a[name], b[name]));
}

export function useBar(options: BarOptions | null): void {
  const bar = useContext(BarContext);
  // Do this before the browser paints, so that the old bar is never visible.
  useLayoutEffect(() => {
    if (!isSame(bar.get(), options)) bar.set(options);
  });
  useLayoutEffect(() => () => bar.set({}), [bar]);
}
