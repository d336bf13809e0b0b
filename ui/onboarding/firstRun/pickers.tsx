/*
 * Asks new people what they use the app for, which note they want to begin with and what their
 * goal is. The questions are thin layers over `PickerList`: they turn their choices into its items
 * and report a press through `setSelectedPicker`, while the parent holds the selection. Their
 * `onContinue` stores and records the answer first and then calls the parent's. Uses and templates
 * are stored as promotions, the goal in the onboarding context.
 */
import { useContext, useEffect } from 'react';
import { recordEvent } from '../../../core/telemetry';
import { updatePromotionStatus } from '../../data';
import type { TextKey } from '../../i18n';
import { useTheme } from '../../kit';
import type { ThemeValues } from '../../kit/theme/table';
import { MicrotemplateMainContext } from '../microtemplates/MicrotemplateMainProvider';
import { GoalPickers, TemplatePickers, templatePromotionMap, UserPickers, userPromotionMap } from './choices';
import { PickerList, type PickerListProps } from './PickerList';
import { PersonalizationOnboardingContext } from './personalization';
import { useGoalData } from './useGoalData';
import { usePersonalizationStrings } from './usePersonalizationStrings';

interface PickerProps<Choice> extends Omit<PickerListProps, 'pickers'> {
  selectedPicker: Choice;
  setSelectedPicker(choice: Choice): void;
}

const record = (label: string, action: string) => recordEvent({ category: 'account', action, label });
/** Records each time the question is seen, and what was chosen. */
function useRecordedChoice(label: string, choice: string): void {
  // The cleanup runs when the choice changes or the question goes away, and it still sees the
  // choice of its own run. Going from work to school records a view, then work as clicked and
  // another view; school is recorded as clicked only when it is left in turn.
  useEffect(() => {
    record(label, 'view');
    return () => record(label, `${choice}-clicked`);
  }, [label, choice]);
}

/**
 * The first word serves as the item's key, as the name of its icon and as the start of its text
 * keys, such as `home_title`. It isn't always the stored choice: `home` stands for `PERSONAL`. `as
 * const` keeps the words exact enough to index the icons.
 */
const uses = [
  ['work', UserPickers.WORK],
  ['school', UserPickers.SCHOOL],
  ['home', UserPickers.PERSONAL],
] as const;
/** What people use the app for. */
export function UserPicker({
  selectedPicker,
  setSelectedPicker,
  onContinue,
  ...list
}: PickerProps<UserPickers>) {
  const { userIcons } = useTheme().personalizedOnboarding;
  const { resetMicrotemplates } = useContext(MicrotemplateMainContext);
  const string = usePersonalizationStrings();
  useRecordedChoice('personalization-picker', selectedPicker);
  return (
    <PickerList
      {...list}
      pickers={uses.map(([itemKey, use]) => ({
        itemKey,
        title: string(`${itemKey}_title`),
        description: string(`${itemKey}_description`),
        isSelected: selectedPicker === use,
        onPress: () => setSelectedPicker(use),
        asset: userIcons[itemKey],
      }))}
      onContinue={() => {
        // Before the use is stored, so that its templates appear as soon as it is known.
        resetMicrotemplates(true);
        // The `!` relies on the map having an entry for the selected use, so a new use needs one
        // as well. The update isn't awaited, and the next step doesn't wait for it.
        void updatePromotionStatus(userPromotionMap.get(selectedPicker)!);
        record('personalization-picker', `${selectedPicker}-stored`);
        onContinue();
      }}
    />
  );
}

/**
 * Taken from the theme, so an icon has to exist there before an entry can name it.
 */
type TemplateIcon = keyof ThemeValues['personalizedOnboarding']['templateIcons'];
interface TemplateEntry {
  itemKey: string;
  /** The service may have its own text for keys with underscores. */
  textKey:
    | TextKey<'PersonalizationOnboarding'>
    | 'meeting_note'
    | 'project_plan'
    | 'to_do_list'
    | 'class_notes'
    | 'time_management';
  template: TemplatePickers;
  icon: TemplateIcon;
}
const { MEETING_NOTE, PROJECT_PLAN, TODO, CLASS_NOTES, RESEARCH, TIME_MANAGEMENT } = TemplatePickers;
const { WRITING, PLANNING, ORGANIZING } = TemplatePickers;

function TemplatePicker({
  entries,
  selectedPicker,
  setSelectedPicker,
  onContinue,
  ...list
}: PickerProps<TemplatePickers> & { entries: readonly TemplateEntry[] }) {
  const { templateIcons } = useTheme().personalizedOnboarding;
  const string = usePersonalizationStrings();
  const label = 'use-case-picker';
  // Recorded once per showing, whatever is chosen. Unlike in `useRecordedChoice`, a choice is
  // recorded at the press itself, so changing one's mind twice leaves three clicks and one view.
  useEffect(() => record(label, 'view'), []);
  return (
    <PickerList
      {...list}
      pickers={entries.map(({ itemKey, textKey, template, icon }) => ({
        itemKey,
        title: string(textKey),
        isSelected: selectedPicker === template,
        onPress() {
          record(label, `${template}-clicked`);
          setSelectedPicker(template);
        },
        asset: templateIcons[icon],
      }))}
      onContinue={() => {
        record(label, 'next-clicked');
        // As with the uses, each template on offer needs an entry in this map.
        void updatePromotionStatus(templatePromotionMap.get(selectedPicker)!);
        record(label, `${selectedPicker}-stored`);
        onContinue();
      }}
    />
  );
}

const workTemplates: readonly TemplateEntry[] = [
  { itemKey: 'meetingNote', textKey: 'meeting_note', template: MEETING_NOTE, icon: 'meetingNote' },
  { itemKey: 'projectPlan', textKey: 'project_plan', template: PROJECT_PLAN, icon: 'projectPlan' },
  { itemKey: 'toDoList', textKey: 'to_do_list', template: TODO, icon: 'todo' },
];
const schoolTemplates: readonly TemplateEntry[] = [
  { itemKey: 'classNotes', textKey: 'class_notes', template: CLASS_NOTES, icon: 'classNotes' },
  { itemKey: 'research', textKey: 'research', template: RESEARCH, icon: 'research' },
  {
    itemKey: 'timeManagement',
    textKey: 'time_management',
    template: TIME_MANAGEMENT,
    icon: 'timeManagement',
  },
];
/**
 * The project plan looks the same here as among the work templates but stands for `PLANNING`, not
 * `PROJECT_PLAN`. It is therefore stored under another choice, and `titleFor` gives its note
 * another title. Keys only have to differ within one list.
 */
const homeTemplates: readonly TemplateEntry[] = [
  { itemKey: 'captureIdea', textKey: 'captureIdea', template: WRITING, icon: 'writing' },
  { itemKey: 'projectPlan', textKey: 'project_plan', template: PLANNING, icon: 'projectPlan' },
  { itemKey: 'organized', textKey: 'getOrganized', template: ORGANIZING, icon: 'archiving' },
];
export const WorkTemplatePicker = (props: PickerProps<TemplatePickers>) => (
  <TemplatePicker {...props} entries={workTemplates} />
);
export const SchoolTemplatePicker = (props: PickerProps<TemplatePickers>) => (
  <TemplatePicker {...props} entries={schoolTemplates} />
);
export const HomeTemplatePicker = (props: PickerProps<TemplatePickers>) => (
  <TemplatePicker {...props} entries={homeTemplates} />
);

const goals = [GoalPickers.NOTE_TAKER, GoalPickers.ORGANIZER, GoalPickers.CREATIVE];
export function GoalPicker({
  selectedPicker,
  setSelectedPicker,
  onContinue,
  ...list
}: PickerProps<GoalPickers>) {
  // Outside its provider the context's `updateGoal` does nothing, so there the goal would be
  // dropped without an error.
  const { updateGoal } = useContext(PersonalizationOnboardingContext);
  const { getGoalData } = useGoalData();
  useRecordedChoice('goal-picker', selectedPicker);
  return (
    <PickerList
      {...list}
      pickers={goals.map((goal) => ({
        ...getGoalData(goal),
        isSelected: selectedPicker === goal,
        onPress: () => setSelectedPicker(goal),
      }))}
      onContinue={() => {
        updateGoal(selectedPicker);
        record('goal-picker', `${selectedPicker}-stored`);
        onContinue();
      }}
    />
  );
}
