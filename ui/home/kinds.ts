/** The kinds of widgets. If one is missing, this doesn't compile. */
import type { ComponentType } from 'react';
import { WidgetWidgetType } from '../data';
import { type TextKey, textsOf } from '../i18n';
import { homeLogger, type WidgetProps } from './widgets';

export interface WidgetKind {
  title: TextKey<'Home'>;
  /** Another title for users with a goal. */
  titleWithGoals?: TextKey<'Home'>;
  /** Loads the code when a widget of this kind is first drawn. */
  getComponent(): Promise<ComponentType<WidgetProps>>;
  /** The height of its contents, if it differs from that of most widgets. */
  height?: number;
  /** Its height as long as it shows no note. */
  emptyHeight?: number;
}
const kinds = {
  Calendar: {
    title: 'widgetCalendar',
    getComponent: () => import('../calendar/widget/CalendarWidget').then((file) => file.CalendarWidget),
  },
  Clipped: {
    title: 'widgetClipped',
    getComponent: () => import('./captured/CapturedWidget').then((file) => file.CapturedWidget),
  },
  Notebooks: {
    title: 'widgetNotebooks',
    getComponent: () => import('./notebooks/NotebooksWidget').then((file) => file.NotebooksWidget),
  },
  Notes: {
    title: 'widgetNotes',
    getComponent: () => import('./notes/NotesWidget').then((file) => file.NotesWidget),
  },
  OnboardingChecklist: {
    title: 'widgetOnboarding',
    titleWithGoals: 'myActivity',
    getComponent: () =>
      import('../onboarding/checklist/OnboardingChecklistWidget').then(
        (file) => file.OnboardingChecklistWidget,
      ),
    height: 196,
  },
  Pinned: {
    title: 'widgetPinned',
    getComponent: () => import('./pinned/PinnedNoteWidget').then((file) => file.PinnedNoteWidget),
    height: 440,
    emptyHeight: 238,
  },
  ScratchPad: {
    title: 'widgetScratchPad',
    getComponent: () => import('./scratchPad/ScratchPadWidget').then((file) => file.ScratchPadWidget),
    height: 124,
  },
  Shortcuts: {
    title: 'widgetShortcuts',
    getComponent: () => import('./shortcuts/ShortcutsWidget').then((file) => file.ShortcutsWidget),
    height: 268,
  },
  Tags: {
    title: 'widgetTags',
    getComponent: () => import('./tags/TagsWidget').then((file) => file.TagsWidget),
    height: 131,
  },
  // Only other apps show it.
  Tasks: null,
} satisfies Record<WidgetWidgetType, WidgetKind | null>;
/** A board may contain kinds that only newer versions of the app know. */
export const widgetKinds: { readonly [Kind in string]?: WidgetKind | null } = kinds;

export function getWidgetLabel(kind: string, hasGoals = false): string {
  const { title, titleWithGoals } = widgetKinds[kind] ?? {};
  if (title) return textsOf('Home')((hasGoals && titleWithGoals) || title);
  homeLogger.warn('Unexpected widget type: ', kind);
  return kind;
}

interface Shown {
  isCalendarOn: boolean;
  /** The first steps are shown to new users only. */
  hasChecklist: boolean;
}
export const isSupportedWidget = (kind: string, { isCalendarOn, hasChecklist }: Shown): boolean =>
  kind === WidgetWidgetType.Calendar
    ? isCalendarOn
    : kind === WidgetWidgetType.OnboardingChecklist
      ? hasChecklist
      : Boolean(widgetKinds[kind]);
