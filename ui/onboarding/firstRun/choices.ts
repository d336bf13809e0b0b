/** What new people are asked in their first minutes. The values are stored, compared and sent as events. */
import { PromotionID } from '../../data/promotionIDs';

/**
 * The constant and the type share a name: the object gives the values at run time, the type allows
 * only those strings. `as const` is needed for that, since the type would otherwise be any string.
 */
export const UserPickers = { WORK: 'work', SCHOOL: 'school', PERSONAL: 'personal', NONE: 'none' } as const;
export type UserPickers = (typeof UserPickers)[keyof typeof UserPickers];

export const GoalPickers = {
  NOTE_TAKER: 'noteTaker',
  ORGANIZER: 'organizer',
  CREATIVE: 'creative',
  NONE: 'none',
} as const;
export type GoalPickers = (typeof GoalPickers)[keyof typeof GoalPickers];

export const TemplatePickers = {
  MEETING_NOTE: 'meeting-note',
  PROJECT_PLAN: 'project-plan',
  TODO: 'todo',
  CLASS_NOTES: 'class-notes',
  RESEARCH: 'research',
  TIME_MANAGEMENT: 'time-management',
  WRITING: 'writing',
  PLANNING: 'planning',
  ORGANIZING: 'organizing',
  NONE: 'none',
} as const;
export type TemplatePickers = (typeof TemplatePickers)[keyof typeof TemplatePickers];

const { MEETING_NOTE, PROJECT_PLAN, TODO, CLASS_NOTES, RESEARCH, TIME_MANAGEMENT } = TemplatePickers;
const { WRITING, PLANNING, ORGANIZING } = TemplatePickers;
/**
 * Builds a test for one group of templates. Undefined gives false, and so does `NONE`, which is in
 * no group.
 */
const isOneOf =
  (...templates: TemplatePickers[]) =>
  (template?: TemplatePickers): boolean =>
    template !== undefined && templates.includes(template);
/**
 * The nine real templates are split three by three without overlap, so the order in which the
 * groups are tested doesn't matter. A new template needs a place in one of them, or no use can be
 * derived from it, and an entry in the map below, or its stored choice is never found.
 */
export const isWorkPicker = isOneOf(MEETING_NOTE, PROJECT_PLAN, TODO);
export const isSchoolPicker = isOneOf(CLASS_NOTES, RESEARCH, TIME_MANAGEMENT);
export const isPersonalPicker = isOneOf(WRITING, PLANNING, ORGANIZING);

/** A choice is stored as a promotion that was shown. If there are several, the first one in this order counts. */
export const templatePromotionMap: ReadonlyMap<TemplatePickers, PromotionID> = new Map([
  [MEETING_NOTE, PromotionID.PersonalizationMeetings],
  [PROJECT_PLAN, PromotionID.PersonalizationProjectPlanning],
  [TODO, PromotionID.PersonalizationTodo],
  [CLASS_NOTES, PromotionID.PersonalizationClassNotes],
  [RESEARCH, PromotionID.PersonalizationResearch],
  [TIME_MANAGEMENT, PromotionID.PersonalizationTimeManagement],
  [WRITING, PromotionID.PersonalizationWriting],
  [PLANNING, PromotionID.PersonalizationPlanning],
  [ORGANIZING, PromotionID.PersonalizationOrganize],
  [TemplatePickers.NONE, PromotionID.PersonalizationMeetings],
]);
/**
 * `NONE` shares its promotion with `WORK`, as it does with `MEETING_NOTE` in the map above. A
 * search from the front therefore meets `WORK` first and never ends at `NONE`. Moving `NONE` up
 * would turn each stored `work` into `none`.
 */
export const userPromotionMap: ReadonlyMap<UserPickers, PromotionID> = new Map([
  [UserPickers.WORK, PromotionID.PersonalizationUserWork],
  [UserPickers.SCHOOL, PromotionID.PersonalizationUserSchool],
  [UserPickers.PERSONAL, PromotionID.PersonalizationUserPersonal],
  [UserPickers.NONE, PromotionID.PersonalizationUserWork],
]);
