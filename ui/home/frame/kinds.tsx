import { type ComponentType, useContext } from 'react';
import { GettingStartedContext } from '../../app/shell/later';
import { lateComponent } from '../../base/lateComponent';
import type { WidgetProps } from '../widgets';
import { Widget } from './Widget';

/** Each kind's code comes when a widget of it is first drawn. */
export const widgetKinds: { readonly [Kind in string]?: ComponentType<WidgetProps> } = {
  Calendar: lateComponent('CalendarWidget', () =>
    import('../../calendar/widget/CalendarWidget').then((file) => file.CalendarWidget),
  ),
  Clipped: lateComponent('CapturedWidget', () =>
    import('../captured/CapturedWidget').then((file) => file.CapturedWidget),
  ),
  Notebooks: lateComponent('NotebooksWidget', () =>
    import('../notebooks/NotebooksWidget').then((file) => file.NotebooksWidget),
  ),
  Notes: lateComponent('NotesWidget', () => import('../notes/NotesWidget').then((file) => file.NotesWidget)),
  Pinned: lateComponent('PinnedNoteWidget', () =>
    import('../pinned/PinnedNoteWidget').then((file) => file.PinnedNoteWidget),
  ),
  ScratchPad: lateComponent('ScratchPadWidget', () =>
    import('../scratchPad/ScratchPadWidget').then((file) => file.ScratchPadWidget),
  ),
  Shortcuts: lateComponent('ShortcutsWidget', () =>
    import('../shortcuts/ShortcutsWidget').then((file) => file.ShortcutsWidget),
  ),
  Tags: lateComponent('TagsWidget', () => import('../tags/TagsWidget').then((file) => file.TagsWidget)),
  OnboardingChecklist: OnboardingChecklistWidget,
};

function OnboardingChecklistWidget(props: WidgetProps) {
  const { Checklist } = useContext(GettingStartedContext);
  return <Widget {...props} options={[]} renderContent={() => <Checklist />} />;
}
