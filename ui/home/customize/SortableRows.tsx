/*
 * Shows a vertical list whose order the user can change, and reports each move without keeping an
 * order itself. Dragging runs through dnd-kit: the context finds the nearest row, and a drop turns
 * that row into an index. The arrow keys bypass dnd-kit and report a step of one from the row's
 * present index. Both ways end in onMove, and the parent must pass the new ids for the rows to
 * stay moved.
 */
import {
  closestCenter,
  DndContext,
  type DragEndEvent,
  type Modifier,
  PointerSensor,
  useSensor,
  useSensors,
} from '@dnd-kit/core';
import { SortableContext, useSortable, verticalListSortingStrategy } from '@dnd-kit/sortable';
import type { KeyboardEvent, ReactNode } from 'react';
import { StyleSheet, View } from 'react-native';
import { corners, DragHandleIcon, GrowingIcons, shadows, space, useTheme } from '../../kit';
import { CustomizeDivider } from '../frame/dividers';

/**
 * Removes the sideways part of a drag, so a row only travels along the list.
 */
const upAndDown: Modifier = ({ transform }) => ({ ...transform, x: 0 });
/** The name of the grip already says what can be done. */
const silent = {
  screenReaderInstructions: { draggable: '' },
  announcements: {
    // Returning undefined gives dnd-kit nothing to announce, in place of its default messages.
    onDragStart: () => undefined,
    onDragOver: () => undefined,
    onDragEnd: () => undefined,
    onDragCancel: () => undefined,
  },
};

interface Props {
  ids: readonly string[];
  /**
   * The target is an index in ids. Arrow keys don't limit it: ArrowUp on the first row passes -1,
   * and ArrowDown on the last passes ids.length.
   */
  onMove(id: string, to: number): void;
  renderRow(id: string): ReactNode;
  gripLabel(id: string): string;
}
/** Rows that can be moved by their grips, either by dragging or with the arrow keys. */
export function SortableRows({ ids, onMove, renderRow, gripLabel }: Props) {
  // Only the pointer sensor is registered, since Row handles the keys itself.
  const sensors = useSensors(useSensor(PointerSensor));
  const drop = ({ active, over }: DragEndEvent) => {
    // Does nothing if there is no target or the row is dropped on itself. With ids a, b, c,
    // dropping a on c calls onMove('a', 2). dnd-kit's ids may be numbers, hence String().
    if (over && over.id !== active.id) onMove(String(active.id), ids.indexOf(String(over.id)));
  };
  return (
    <DndContext
      sensors={sensors}
      collisionDetection={closestCenter}
      modifiers={[upAndDown]}
      accessibility={silent}
      onDragEnd={drop}
    >
      <SortableContext items={[...ids]} strategy={verticalListSortingStrategy}>
        {ids.map((id, at) => (
          <Row
            key={id}
            id={id}
            isLast={at === ids.length - 1}
            label={gripLabel(id)}
            onStep={(step) => onMove(id, at + step)}
          >
            {renderRow(id)}
          </Row>
        ))}
      </SortableContext>
    </DndContext>
  );
}

/** A thumb that lands this far from the grip moves the row: it comes from there, and would scroll the list instead. */
export const BESIDE_GRIP = 50;

interface RowProps {
  id: string;
  isLast: boolean;
  label: string;
  onStep(step: 1 | -1): void;
  children: ReactNode;
}
function Row({ id, isLast, label, onStep, children }: RowProps) {
  const { rootBackgroundColor, list } = useTheme();
  // The whole row is the sortable node, but the listeners go to the grip alone, so presses on the
  // content don't start a drag.
  const { setNodeRef, setActivatorNodeRef, listeners, transform, transition, isDragging } = useSortable({
    id,
  });
  const moveByKey = (event: KeyboardEvent) => {
    if (event.key !== 'ArrowUp' && event.key !== 'ArrowDown') return;
    // Keeps the arrow keys from scrolling the page as well; other keys, such as Tab, have already
    // been let through.
    event.preventDefault();
    onStep(event.key === 'ArrowUp' ? -1 : 1);
  };
  // Only the vertical offset is applied. The scale that dnd-kit's transform also carries is left
  // out, so rows of unequal height aren't stretched.
  return (
    <View
      ref={setNodeRef as never}
      style={[
        styles.row,
        { backgroundColor: rootBackgroundColor },
        transform && { transform: [{ translateY: transform.y }] },
        { transition } as never,
        isDragging && [styles.active, { backgroundColor: list.highlightColor }],
      ]}
    >
      <View style={styles.content}>
        <GrowingIcons>{children}</GrowingIcons>
      </View>
      <View
        ref={setActivatorNodeRef as never}
        role="button"
        tabIndex={0}
        accessibilityLabel={label}
        style={styles.grip}
        {...(listeners as object)}
        {...({ onKeyDown: moveByKey } as object)}
      >
        <View style={styles.besideGrip} />
        <GrowingIcons>
          <DragHandleIcon />
        </GrowingIcons>
      </View>
      {!isLast && !isDragging && (
        <View style={styles.divider}>
          <CustomizeDivider isLightDivider />
        </View>
      )}
    </View>
  );
}

/**
 * touchAction 'none' keeps the browser from taking a finger's drag on the grip for scrolling.
 * besideGrip widens the grip's touch area by BESIDE_GRIP over the content, and zIndex lifts the
 * dragged row above its neighbours.
 */
const styles = StyleSheet.create({
  row: { flexDirection: 'row', alignItems: 'center', paddingEnd: space.xs },
  active: { zIndex: 1, opacity: 0.5, borderRadius: corners.button, ...shadows.middle },
  content: { flex: 1 },
  divider: { position: 'absolute', start: 0, end: 0, bottom: 0 },
  besideGrip: { position: 'absolute', top: 0, bottom: 0, start: -BESIDE_GRIP, end: 0 },
  grip: {
    minWidth: 44,
    minHeight: 44,
    padding: space.sm,
    alignItems: 'center',
    justifyContent: 'center',
    cursor: 'grab' as never,
    touchAction: 'none' as never,
  },
});
