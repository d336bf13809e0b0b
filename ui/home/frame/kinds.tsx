/*
 * Maps the name of each kind of widget to a component whose code is imported separately. Until
 * that has arrived, the shared Widget frame is drawn around an empty box. A kind that isn't in the
 * table gives undefined, which whoever looks one up has to handle.
 */
import type { ComponentType } from 'react';
import { View } from 'react-native';
import { lateComponent } from '../../base/lateComponent';
import type { WidgetProps } from '../widgets';
import { Widget } from './Widget';

/** Has the name at once and about the right height, so that nothing jumps. */
const waiting = (height: number) => (props: WidgetProps) => (
  <Widget {...props} renderContent={() => <View style={{ height }} />} />
);
/**
 * The import is handed over as a function, so building the table loads nothing by itself. Each
 * function picks one named export from its module. The height is that of the empty box alone,
 * without the frame: 250 unless a kind gives its own, as the checklist does with 196. If a
 * widget's content changes its height, change the number too.
 */
const late = (name: string, get: () => Promise<ComponentType<WidgetProps>>, height = 250) =>
  lateComponent(name, get, waiting(height));

/** Each kind's code comes when a widget of it is first drawn. */
export const widgetKinds: { readonly [Kind in string]?: ComponentType<WidgetProps> } = {
  Calendar: late('CalendarWidget', () =>
    import('../../calendar/widget/CalendarWidget').then((file) => file.CalendarWidget),
  ),
  Clipped: late('CapturedWidget', () =>
    import('../captured/CapturedWidget').then((file) => file.CapturedWidget),
  ),
  Notebooks: late('NotebooksWidget', () =>
    import('../notebooks/NotebooksWidget').then((file) => file.NotebooksWidget),
  ),
  Notes: late('NotesWidget', () => import('../notes/NotesWidget').then((file) => file.NotesWidget)),
  Pinned: late('PinnedNoteWidget', () =>
    import('../pinned/PinnedNoteWidget').then((file) => file.PinnedNoteWidget),
  ),
  ScratchPad: late('ScratchPadWidget', () =>
    import('../scratchPad/ScratchPadWidget').then((file) => file.ScratchPadWidget),
  ),
  Shortcuts: late('ShortcutsWidget', () =>
    import('../shortcuts/ShortcutsWidget').then((file) => file.ShortcutsWidget),
  ),
  Tags: late('TagsWidget', () => import('../tags/TagsWidget').then((file) => file.TagsWidget)),
  OnboardingChecklist: late(
    'OnboardingChecklistWidget',
    () =>
      import('../../onboarding/checklist/OnboardingChecklistWidget').then(
        (file) => file.OnboardingChecklistWidget,
      ),
    196,
  ),
};
