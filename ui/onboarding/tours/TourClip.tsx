/*
 * Shows a full clip for one feature of a tour and leads on when its button is pressed. A table
 * maps each name to its clip, its event labels and an optional button text, and the tasks entry
 * also looks at the template chosen earlier. The clip itself is made on demand from a module that
 * is imported when the loader runs.
 */
import { useCallback, useContext, useEffect } from 'react';
import { recordClientEvent } from '../../data';
import { type TextKey, textsOf } from '../../i18n';
import { isAndroid } from '../../kit';
import { TemplatePickers } from '../firstRun/choices';
import { PersonalizationOnboardingContext } from '../firstRun/personalization';
import type { ClipName } from './clips';
import { VideoOverlayScreen } from './overlayScreens';

const text = textsOf('PersonalizationOnboarding');

/** The clip that fits the kind of list chosen in the first run. */
const taskClips: Partial<Record<TemplatePickers, ClipName>> = {
  [TemplatePickers.PROJECT_PLAN]: 'projectPlan',
  [TemplatePickers.CLASS_NOTES]: 'classNotes',
  [TemplatePickers.RESEARCH]: 'research',
  [TemplatePickers.TIME_MANAGEMENT]: 'timeManagement',
  [TemplatePickers.WRITING]: 'writing',
  [TemplatePickers.PLANNING]: 'planning',
  [TemplatePickers.ORGANIZING]: 'organizing',
  [TemplatePickers.MEETING_NOTE]: 'meetingNote',
};

/**
 * The clip is a function because the choice can depend on the template or on the platform, neither
 * of which is fixed in the table.
 */
interface Screen {
  clip(template?: TemplatePickers): ClipName;
  /** By these it is counted how many people see it, and how many go on. */
  label: string;
  clickedLabel: string;
  button?: TextKey<'PersonalizationOnboarding'>;
}
/**
 * With satisfies, each entry is checked against Screen while its key stays known for TourClipName.
 */
const screens = {
  audio: {
    clip: () => 'audio',
    label: 'obe>audio-tooltip-2-2',
    clickedLabel: 'obe>audio-help-video',
    button: 'tryIt',
  },
  tasks: {
    clip: (template) => (template && taskClips[template]) ?? 'todo',
    label: 'obe>task-tooltip-2-2',
    clickedLabel: 'obe>task-help-video',
    button: 'tryIt',
  },
  clipper: {
    clip: () => (isAndroid() ? 'clipperAndroid' : 'clipperApple'),
    label: 'obe>clipper-tooltip-1-1',
    clickedLabel: 'obe>clipper-help-video',
    button: 'done',
  },
  notebooks: {
    clip: () => 'notebooks',
    label: 'obe>notebooks-tooltip-2-2',
    clickedLabel: 'obe>notebooks-help-video',
  },
  shortcuts: {
    clip: () => 'shortcuts',
    label: 'obe>shortcuts-tooltip-2-2',
    clickedLabel: 'obe>shortcuts-help-video',
  },
  tags: { clip: () => 'tags', label: 'obe>tag-tooltips-2-2', clickedLabel: 'obe>tags-help-video' },
  camera: { clip: () => 'camera', label: 'obe>camera-tooltip-2-2', clickedLabel: 'obe>camera-help-video' },
} satisfies Record<string, Screen>;
export type TourClipName = keyof typeof screens;

/** Shows how one thing is done, and leads on to trying it. */
export function TourClip({ name, close, onNext }: { name: TourClipName; close(): void; onNext(): void }) {
  const { templateType } = useContext(PersonalizationOnboardingContext);
  // Entries such as notebooks and camera have no button text, so button is undefined there and the
  // overlay gets no text from here.
  const { clip, label, clickedLabel, button }: Screen = screens[name];
  useEffect(() => recordClientEvent({ category: 'help', action: 'view', label }), [label]);
  const shown = clip(templateType);
  // The loader keeps its identity between renders as long as the clip is the same, and changes
  // when another clip is to be shown.
  const load = useCallback(() => import('./clips').then(({ makeClip }) => makeClip(shown)), [shown]);
  return (
    <VideoOverlayScreen
      load={load}
      buttonText={button && text(button)}
      onPress={() => {
        // The click is recorded first, then the overlay is closed, and the tour moves on last, so
        // the next step begins after the closing was requested.
        recordClientEvent({ category: 'help', action: 'clicked', label: clickedLabel });
        close();
        onNext();
      }}
    />
  );
}
