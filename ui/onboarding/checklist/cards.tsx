/*
 * Defines the cards of the checklist and picks the ones that suit a user. Each card ties together
 * a tour, the promotion that tells when it is done, and its texts, icon and colours. cardsFor
 * starts from the template's list, adapts it to whether tasks are on, and then drops what the
 * device can't do. The order of the result matters, as the checklist takes the first unfinished
 * card as the current one.
 */
import { type FlowId, Flows } from '../../base/onboardingFlow';
import { PromotionID } from '../../data/promotionIDs';
import type { TextKey } from '../../i18n';
import {
  ClipperIcon,
  host,
  type IconComponent,
  MicrophoneIcon,
  NewNoteIcon,
  NotebookIcon,
  ReminderIcon,
  ScanIcon,
  TagIcon,
  type Theme,
} from '../../kit';
import { CheckedCircle } from '../activity/CheckedCircle';
import { TemplatePickers } from '../firstRun/choices';

/**
 * Each kind is one shared object, and cardsFor compares by identity, so a copy of a card wouldn't
 * be recognised.
 */
export interface CardKind {
  /** Sent with events. */
  name: string;
  /** Shown once the card's tour has ended: then the card is done. */
  promotion: PromotionID;
  flow: FlowId;
  /** A card without a title is named after the first note. */
  title?: TextKey<'PersonalizationOnboarding'>;
  description: TextKey<'PersonalizationOnboarding'>;
  Icon: IconComponent;
  /**
   * Keeps only those theme keys whose value isn't a string. A single colour such as titleColor
   * becomes never and drops out of the union, while a set of colours such as editor stays, so Card
   * can read both of its colours from it.
   */
  colors: {
    [Name in keyof Theme['homeOnboardingCard']]: Theme['homeOnboardingCard'][Name] extends string
      ? never
      : Name;
  }[keyof Theme['homeOnboardingCard']];
}

const EditorCard: CardKind = {
  name: 'editorcard',
  promotion: PromotionID.PersonalizationEditorFlowShown,
  flow: Flows.Editor,
  title: 'editorTitle',
  description: 'editorDescription',
  Icon: NewNoteIcon,
  colors: 'editor',
};
/**
 * Has no title of its own, so titleOf finds one by template. It is also the card that goes or is
 * replaced when tasks are off.
 */
const TaskCard: CardKind = {
  name: 'taskcard',
  promotion: PromotionID.PersonalizationTaskFlowShown,
  flow: Flows.TasksPersonalization,
  description: 'taskDescription',
  // Adapts the circle to the shape of an icon: one colour serves both the check and the border,
  // and the size is fixed at 20 rather than the 28 that Card asks for.
  Icon: ({ color = '' }) => (
    <CheckedCircle size={20} checkColor={color} borderColor={color} circleColor="transparent" />
  ),
  colors: 'task',
};
const ScanCard: CardKind = {
  name: 'scancard',
  promotion: PromotionID.PersonalizationCameraFlowShown,
  flow: Flows.Camera,
  title: 'scanTitle',
  description: 'scanDescription',
  Icon: ScanIcon,
  colors: 'scan',
};
const AudioCard: CardKind = {
  name: 'audiocard',
  promotion: PromotionID.PersonalizationAudioFlowShown,
  flow: Flows.Audio,
  title: 'audioTitle',
  description: 'audioDescription',
  Icon: MicrophoneIcon,
  colors: 'audio',
};
const NotebookCard: CardKind = {
  name: 'notebookcard',
  promotion: PromotionID.PersonalizationNotebookFlowShown,
  flow: Flows.Notebooks,
  title: 'notebookTitle',
  description: 'notebookDescription',
  Icon: NotebookIcon,
  colors: 'notebook',
};
const ReminderCard: CardKind = {
  name: 'remindercard',
  promotion: PromotionID.PersonalizationReminderFlowShown,
  flow: Flows.Reminders,
  title: 'reminderTitle',
  description: 'reminderDescription',
  Icon: ReminderIcon,
  colors: 'reminder',
};
const ClipperCard: CardKind = {
  name: 'clippercard',
  promotion: PromotionID.PersonalizationClipperFlowShown,
  flow: Flows.Snarfer,
  title: 'clipperTitle',
  description: 'clipperDescription',
  Icon: ClipperIcon,
  colors: 'clipper',
};
const TagCard: CardKind = {
  name: 'tagcard',
  promotion: PromotionID.PersonalizationTagFlowShown,
  flow: Flows.Tags,
  title: 'tagTitle',
  description: 'tagDescription',
  Icon: TagIcon,
  colors: 'tag',
};

/**
 * Shared by several templates, so a change here reaches each of them.
 */
const plan = [EditorCard, TaskCard, ClipperCard, NotebookCard];
const todo = [EditorCard, TaskCard, ScanCard, NotebookCard];
/**
 * Each list begins with the editor and the task card and ends with the notebook. The Record type
 * makes the compiler demand an entry for every template.
 */
const cardsByTemplate: Record<TemplatePickers, readonly CardKind[]> = {
  [TemplatePickers.MEETING_NOTE]: [EditorCard, TaskCard, ScanCard, AudioCard, NotebookCard],
  [TemplatePickers.PROJECT_PLAN]: plan,
  [TemplatePickers.TODO]: todo,
  [TemplatePickers.CLASS_NOTES]: [EditorCard, TaskCard, AudioCard, ScanCard, NotebookCard],
  [TemplatePickers.RESEARCH]: plan,
  [TemplatePickers.TIME_MANAGEMENT]: [EditorCard, TaskCard, TagCard, NotebookCard],
  [TemplatePickers.WRITING]: [EditorCard, TaskCard, ClipperCard, AudioCard, NotebookCard],
  [TemplatePickers.PLANNING]: plan,
  [TemplatePickers.ORGANIZING]: [EditorCard, TaskCard, ScanCard, TagCard, NotebookCard],
  [TemplatePickers.NONE]: todo,
};
/**
 * Compared with the template's own list, before the device is considered, so the final result can
 * be shorter.
 */
const FEWEST_CARDS = 4;

/** The cards for users who began with this kind of note, in order. */
export function cardsFor(template: TemplatePickers, isTasksOn: boolean): readonly CardKind[] {
  const cards = cardsByTemplate[template];
  // Without tasks, the five cards for meeting notes lose the task card and four remain. The four
  // for time management would fall to three, so the reminder takes the task's place, at the same
  // position.
  const known = isTasksOn
    ? cards
    : cards.length > FEWEST_CARDS
      ? cards.filter((card) => card !== TaskCard)
      : cards.map((card) => (card === TaskCard ? ReminderCard : card));
  // A tour can't point at what the device lacks.
  const { CameraView, audio } = host();
  // Nothing fills a gap made here: for NONE with tasks on but no camera, three cards remain,
  // namely editor, task and notebook.
  return known.filter((card) => (card !== ScanCard || CameraView) && (card !== AudioCard || audio.canRecord));
}

const taskTitles: Record<TemplatePickers, TextKey<'PersonalizationOnboarding'>> = {
  [TemplatePickers.MEETING_NOTE]: 'taskMeetingNoteTitle',
  [TemplatePickers.PROJECT_PLAN]: 'taskProjectPlanningTitle',
  [TemplatePickers.TODO]: 'taskTodoTitle',
  [TemplatePickers.CLASS_NOTES]: 'tasksClassNoteTitle',
  [TemplatePickers.RESEARCH]: 'taskResearchTitle',
  [TemplatePickers.TIME_MANAGEMENT]: 'taskTimeManagementTitle',
  [TemplatePickers.WRITING]: 'tasksWritingTitle',
  [TemplatePickers.PLANNING]: 'taskPlanningTitle',
  [TemplatePickers.ORGANIZING]: 'tasksOrganizeTitle',
  [TemplatePickers.NONE]: 'taskTodoTitle',
};
export const titleOf = (card: CardKind, template: TemplatePickers): TextKey<'PersonalizationOnboarding'> =>
  card.title ?? taskTitles[template];
