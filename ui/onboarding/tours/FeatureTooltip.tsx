/*
 * Shows the explaining tooltips of the tours from one table of texts, labels and layout choices.
 * The component looks up its entry by name, fits the body to the kind of user where the entry asks
 * for that, and passes the result to the shared tooltip body. It records a view when it appears
 * and a click before it hands control to the caller's onNext.
 */
import { useContext, useEffect } from 'react';
import { featuresEnabled, recordClientEvent } from '../../data';
import { type TextKey, textsOf } from '../../i18n';
import { type Progress, SeriesTooltipBody, SeriesTooltipNextButtonAlignment } from '../../kit';
import { UserPickers } from '../firstRun/choices';
import { PersonalizationOnboardingContext } from '../firstRun/personalization';

const text = textsOf('PersonalizationOnboarding');
type Key = TextKey<'PersonalizationOnboarding'>;

interface Words {
  /** The name under which events are recorded. */
  label: string;
  /**
   * Used for the click event in place of label, for entries whose two events go by different
   * names.
   */
  clickedLabel?: string;
  title: Key;
  /**
   * Either a fixed text key or a function that picks one by user type. The type may be undefined,
   * so such a function needs a fallback.
   */
  body: Key | ((userType?: UserPickers) => Key);
  button?: Key;
  /** Puts the button at the start of the line: on its own, it would look lost at the end. */
  isAlone?: boolean;
  width?: number;
  locksBars?: boolean;
}
/**
 * Checked with satisfies instead of a type annotation, so the exact keys survive and
 * FeatureTooltipName becomes the union of them. Labels needn't be unique: listPanel, templatePanel
 * and templateBar share one, and their events can't be told apart by it.
 */
const words = {
  reminder: {
    label: 'obe>reminder-tooltip-1-2',
    title: 'reminderTooltipTitle',
    body: 'reminderTooltipDescription',
    button: 'next',
    isAlone: true,
  },
  notebooks: {
    label: 'obe>notebooks-tooltip-1-2',
    title: 'notebooksTooltipTitle',
    body: 'notebooksTooltipDescription',
    button: 'showMe',
    isAlone: true,
  },
  shortcuts: {
    label: 'obe>shortcuts-tooltip-1-2',
    title: 'shortcutsTooltipTitle',
    body: 'shortcutsTooltipDescription',
    button: 'showMe',
    isAlone: true,
  },
  tags: {
    label: 'obe>tags-tooltip-1-2',
    clickedLabel: 'obe>tag-tooltips-1-2',
    title: 'tagTooltipTitle',
    // Anyone who isn't SCHOOL gets the home text, also when no user type is known.
    body: (user) =>
      user === UserPickers.SCHOOL ? 'tagTooltipSchoolDescription' : 'tagTooltipHomeDescription',
    button: 'showMe',
    isAlone: true,
    width: 270,
    locksBars: true,
  },
  camera: {
    label: 'obe>camera-tooltip-1-2',
    title: 'scanTooltipTitle',
    // WORK and SCHOOL have their own texts, and anything else, undefined included, gets the
    // personal one. This entry has no button text, so the caller's cta supplies it.
    body: (user) =>
      user === UserPickers.WORK
        ? 'scanWorkTooltipDescription'
        : user === UserPickers.SCHOOL
          ? 'scanSchoolTooltipDescription'
          : 'scanPersonalTooltipDescription',
    isAlone: !featuresEnabled.tasks,
  },
  audio: {
    label: 'obe>audio-tooltip-1-2',
    title: 'audioTooltipTitle',
    body: 'audioTooltipDescription',
    button: 'showMe',
    isAlone: !featuresEnabled.tasks,
    width: 240,
  },
  intro: {
    label: 'obe>editor-tooltip-1-5',
    title: 'editorIntroTooltipTitle',
    body: 'editorIntroTooltipDescription',
    button: 'next',
  },
  insertPanel: {
    label: 'obe>editor-tooltip-2-5',
    title: 'insertPanelTooltipTitle',
    body: 'insertPanelTooltipDescription',
    button: 'next',
  },
  formattingPanel: {
    label: 'obe>editor-tooltip-3-5',
    title: 'formattingPanelTooltipTitle',
    body: 'formattingPanelTooltipDescription',
    button: 'next',
  },
  listPanel: {
    label: 'obe>editor-tooltip-4-5',
    title: 'listPanelTooltipTitle',
    body: 'listPanelTooltipDescription',
    button: 'next',
  },
  templatePanel: {
    label: 'obe>editor-tooltip-4-5',
    title: 'editorFlowMicrotemplatePanelTooltipTitle',
    body: 'editorFlowMicrotemplatePanelTooltipDescription',
    button: 'next',
  },
  templateBar: {
    label: 'obe>editor-tooltip-4-5',
    title: 'editorFlowMicrotemplateToolbarTooltipTitle',
    body: 'editorFlowMicrotemplateToolbarTooltipDescription',
    button: 'next',
    locksBars: true,
  },
  tasks: {
    label: 'obe>tasks-tooltip-',
    title: 'taskTooltipTitle',
    body: 'taskTooltipDescription',
    button: 'next',
  },
} satisfies Record<string, Words>;
export type FeatureTooltipName = keyof typeof words;

/**
 * Progress and cta vary with the tour, so they come from the caller and not from the table.
 */
interface Props {
  name: FeatureTooltipName;
  progress?: Progress;
  /** In place of the usual one, already translated. */
  cta?: string;
  onNext(): void;
  onSkip?: () => void;
}
/**
 * One shared object stands in for missing progress, so the default is the same on each render.
 */
const noSteps: Progress = { completedSteps: 0, totalSteps: 0 };

/** Explains the thing that a tour points at, and leads on. */
export function FeatureTooltip({ name, progress = noSteps, cta, onNext, onSkip }: Props) {
  const { userType } = useContext(PersonalizationOnboardingContext);
  // The annotation as Words makes the optional fields readable on entries that lack them. What
  // remains in its is the label.
  const { title, body, button, isAlone, width, locksBars, clickedLabel, ...its }: Words = words[name];
  // The label of tasks in the table is just a beginning and is completed from the progress: with 1
  // of 3 steps done it becomes 'obe>tasks-tooltip-1-3', and without progress it ends in '0-0'.
  const label =
    name === 'tasks' ? `${its.label}${progress.completedSteps}-${progress.totalSteps}` : its.label;
  // Tied to the label, so another render records nothing new, but for tasks a change of progress
  // counts as a new view.
  useEffect(() => {
    recordClientEvent({ category: 'help', action: 'view', label });
  }, [label]);
  const { LEFT, RIGHT } = SeriesTooltipNextButtonAlignment;
  return (
    <SeriesTooltipBody
      title={text(title)}
      body={text(typeof body === 'function' ? body(userType) : body)}
      progress={progress}
      nextButtonText={cta ?? (button && text(button))}
      nextButtonAlignment={isAlone ? LEFT : RIGHT}
      width={width}
      disableKeyboardBarInteractions={locksBars}
      onSkipButtonPress={onSkip}
      onNext={() => {
        recordClientEvent({ category: 'help', action: 'clicked', label: clickedLabel ?? label });
        onNext();
      }}
    />
  );
}
