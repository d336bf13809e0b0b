/*
 * Keeps a draft of how Home is arranged, along with the notes picked for pinned widgets, and works
 * out what to send when it is saved. The draft starts from the first list of widgets that isn't
 * empty. Every action builds a new state from the draft of the current render, and the lists,
 * hasChanged and mutations are derived from it. Nothing here writes to the board: the caller has
 * to send the result of mutations.
 */
import { useContext, useMemo, useState } from 'react';
import { animateNextLayout } from '../../kit';
import type { PinnedNote } from '../../notes/options/pinning';
import { HomeContext } from '../HomeContext';
import type { WidgetRecord } from '../widgets';
import { type Arrangement, arrange, hide, moveTo, show } from './arrangement';

type Pins = ReadonlyMap<string, PinnedNote | null>;
interface State {
  arrangement: Arrangement;
  /** The notes that were chosen here, or null where one was removed. */
  pins: Pins;
}

const shownIn = ({ places }: Arrangement) => places.filter(({ isEnabled }) => isEnabled).map(({ id }) => id);

/** A copy of the board's widgets, in which the user can try out changes. The board only gets them when they are saved. */
export function useArrangement() {
  const [{ sortedWidgets }, { currentPinnedNote }] = useContext(HomeContext);
  // Home may still be loading when the screen opens. Later changes by other devices are ignored here.
  const [first, setFirst] = useState(sortedWidgets);
  // Setting state while rendering makes React render again at once. It ends there, since first is
  // then no longer empty.
  if (first.length === 0 && sortedWidgets.length > 0) setFirst(sortedWidgets);
  const start = useMemo(
    () =>
      arrange(
        first.map(({ id, isEnabled, mobile_sortWeight }) => ({
          id,
          isEnabled: isEnabled === true,
          weight: mobile_sortWeight ?? '',
        })),
      ),
    [first],
  );
  const [edited, setEdited] = useState<State>();
  const [toggled, setToggled] = useState<string>();
  const { arrangement, pins }: State = edited ?? { arrangement: start, pins: new Map() };
  const widgets = useMemo(() => new Map(first.map((widget) => [widget.id, widget])), [first]);

  // The step starts from the arrangement of this render. A second call in the same handler would
  // start there too and replace the first, so hide passes order and pins in one call.
  const change = (step: (from: Arrangement) => Arrangement, newPins: Pins = pins) =>
    setEdited({ arrangement: step(arrangement), pins: newPins });
  const noteOf = ({ id, contentProvider }: WidgetRecord): PinnedNote | null => {
    const chosen = pins.get(id);
    // In pins, undefined means untouched and null means removed, so only an untouched widget falls
    // back to the board's note.
    if (chosen !== undefined || !contentProvider) return chosen ?? null;
    const label = currentPinnedNote?.id === contentProvider.id ? currentPinnedNote.label : '';
    return { id: contentProvider.id, label };
  };
  const pinned = first.filter(({ widgetType }) => widgetType === 'Pinned');
  // Only the order of the shown widgets counts. A widget that was moved away and back is no change
  // here, although its id stays in changed.
  const hasChanged =
    shownIn(arrangement).join() !== shownIn(start).join() ||
    pinned.some((widget) => (noteOf(widget)?.id ?? null) !== (widget.contentProvider?.id ?? null));

  /** The changes to send to the board. */
  const mutations = () => {
    const touched = arrangement.places.filter(({ id }) => arrangement.changed.has(id) || pins.has(id));
    // If the board has note 1, choosing note 2 gives noteToPin 2, and a null gives noteToUnpin 1.
    // Choosing note 1 again gives neither.
    return touched.map(({ id, isEnabled, weight }) => {
      const was = widgets.get(id)?.contentProvider?.id;
      const pin = pins.get(id);
      return {
        widget: id,
        isEnabled,
        mobileSortWeight: weight,
        ...(pin && pin.id !== was && { noteToPin: pin.id }),
        ...(pin === null && was && { noteToUnpin: was }),
      };
    });
  };

  return {
    widgets,
    shown: shownIn(arrangement),
    hidden: arrangement.places.filter(({ isEnabled }) => !isEnabled).map(({ id }) => id),
    /** The widget that was hidden or shown last. */
    toggled,
    hasChanged,
    noteOf,
    mutations,
    // The target stays among the shown widgets: with three shown, 7 becomes 2.
    move: (id: string, to: number) => {
      const count = shownIn(arrangement).length;
      setToggled(undefined);
      change((from) => moveTo(from, id, Math.max(0, Math.min(to, count - 1))));
    },
    hide: (id: string) => {
      animateNextLayout();
      setToggled(id);
      change(
        (from) => hide(from, id),
        widgets.get(id)?.widgetType === 'Pinned' ? new Map(pins).set(id, null) : pins,
      );
    },
    // Pins are left alone, so a pinned widget that was hidden and is shown again stays without a
    // note until pin is called.
    show: (id: string) => {
      animateNextLayout();
      setToggled(id);
      change((from) => show(from, id));
    },
    pin: (id: string, note: PinnedNote) => change((from) => from, new Map(pins).set(id, note)),
  };
}
