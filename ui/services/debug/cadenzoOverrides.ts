/*
 * Holds ready-made property records for experiment branches, grouped into titled sections, and
 * works out which branches stay on when one is turned. Small helpers build the records, and a flat
 * map then offers the same branch objects by key alone. switchBranch handles only lists of those
 * keys and stores nothing, so its caller has to keep the result. With obes_radical and
 * section_branch stored, turning on obes_gamification gives section_branch, obes_gamification;
 * turning obes_radical off instead leaves section_branch.
 */
import type { PropertyRecord } from '../../data';

/** Experiment branches that those who build the app can switch on by hand. */
export interface OverrideBranch {
  name: string;
  override: PropertyRecord;
}
interface OverrideSection {
  name: string;
  key: string;
  /**
   * The key stands for the branch in the stored list, so it must be unique across all sections,
   * not just within its own: of two equal keys the flat map keeps the later one.
   */
  branches: Readonly<Record<string, OverrideBranch>>;
}

/**
 * The arm name does not settle the flags; A_Control is used both with the settings shown and
 * without them.
 */
const createButton = (arm: string, isNewDefault: boolean, hasSettings: boolean): PropertyRecord => ({
  create_button_default_v10_6: {
    experiment_info: { experiment_name: 'XQ_8488_Create_Button', arm_name: arm },
    show_new_default_button: isNewDefault,
    show_create_button_settings: hasSettings,
  },
});
/**
 * One argument drives two flags, so the microtemplate toolbar shows exactly when the template pill
 * is hidden.
 */
const newUser = (flow: number, isPersonal: boolean, experiment: string, arm: string): PropertyRecord => ({
  new_user_obe_v10_6: {
    new_user_flow: flow,
    show_microtemplate_toolbar: isPersonal,
    hide_template_pill: isPersonal,
    experiment_info: { experiment_name: experiment, arm_name: arm },
  },
});
/**
 * The keys become property names in the personalization branch and each text is wrapped on the
 * way, so continue ends up as an object whose l10n_value is 'Continue'.
 */
const texts = {
  welcome: 'Welcome to Quilldex',
  create_first_note: "Let's create your first note",
  choose_what_note_is_for: 'Choose what your note is for',
  work_title: 'Work',
  work_description: 'Take meeting notes, track to-dos, plan projects.',
  school_title: 'School',
  school_description: 'Record lectures, gather research, prep for exams.',
  home_title: 'Home',
  home_description: 'Capture inspiration, save documents, create shopping lists.',
  continue: 'Continue',
  what_to_get_done: 'What do you want to get done?',
  pick_one: 'Pick one.',
  meeting_note: 'Take a meeting note',
  project_plan: 'Plan a project',
  to_do_list: 'Create a to-do list',
  class_notes: 'Class notes',
  research: 'Research',
  time_management: 'Time management',
  writing: 'Writing',
  planning: 'Planning',
  archiving: 'Archiving',
  almost_done: 'Almost done...',
  help_you_get_set_up: 'So we can help you get set up.',
  notification_title: 'Stay on top of due dates and new features',
  notification_description: 'Enable notifications. You can change this later in your device’s settings.',
  notification_button: 'Turn on notifications',
  notification_skip_button: 'No thanks',
  note_creation_waiting_text: 'Hang on while we work a little magic…',
};

/**
 * Personalization spreads the newUser record and adds personalized_onboarding beside it; the other
 * two branches carry new_user_obe_v10_6 alone.
 */
const obes: Readonly<Record<string, OverrideBranch>> = {
  obes_radical: { name: 'Radical OBE', override: newUser(0, false, 'XQ_4070_personalization', 'A_Control') },
  obes_personalization: {
    name: 'Personalization',
    override: {
      ...newUser(2, true, 'XQ_4070_personalization', 'B_2Questions'),
      personalized_onboarding: Object.fromEntries(
        Object.entries(texts).map(([key, text]) => [key, { l10n_value: text }]),
      ),
    },
  },
  obes_gamification: {
    name: 'Gamification',
    override: newUser(3, true, 'XQ_6611_gamification', 'B_Gamification'),
  },
};

/**
 * A branch may have an empty override, as in the last section: it can be switched like the others
 * but sets no property.
 */
export const formattedCadenzoSections: readonly OverrideSection[] = [
  {
    name: 'Creation Button Experiment',
    key: 'creation_button_customization',
    branches: {
      creation_button_customization_control: {
        name: 'Control: Settings Off, Default Button Off',
        override: createButton('A_Control', false, false),
      },
      creation_button_customization_default: {
        name: 'Default Button: Settings On, Default Button On',
        override: createButton('B_Default_Button', true, true),
      },
      creation_button_customization_control_2: {
        name: 'Special: Settings On, Default Button Off',
        override: createButton('A_Control', false, true),
      },
    },
  },
  { name: 'OBEs', key: 'obe', branches: obes },
  {
    name: 'Example',
    key: 'section',
    branches: { section_branch: { name: 'This is an example', override: {} } },
  },
];
/**
 * The empty object as target matters: without it Object.assign would copy the later sections'
 * branches into the first section's own object, and switchBranch would then treat them all as one
 * section.
 */
export const cadenzoOverrideBranches: Readonly<Record<string, OverrideBranch>> = Object.assign(
  {},
  ...formattedCadenzoSections.map((section) => section.branches),
);

/** The list of switched branches after one has been turned: at most one of a section is on. */
export const switchBranch = (
  stored: readonly string[],
  section: Readonly<Record<string, OverrideBranch>>,
  key: string,
  isOn: boolean,
): string[] => [...stored.filter((one) => !(one in section)), ...(isOn ? [key] : [])];
