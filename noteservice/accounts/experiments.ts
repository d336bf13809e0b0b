/** What the app is told to show: which first run new people get, and what older apps a person has used. */
import type { Service } from '../service';
import type { UserRecord } from './accounts';

/** The plain first run, the one with two questions, and the one with a goal. */
const FIRST_RUNS = [0, 2, 3] as const;
export type FirstRun = (typeof FIRST_RUNS)[number];
const ARMS: Record<FirstRun, { experiment_name: string; arm_name: string }> = {
  0: { experiment_name: 'XQ_4070_personalization', arm_name: 'A_Control' },
  2: { experiment_name: 'XQ_4070_personalization', arm_name: 'B_2Questions' },
  3: { experiment_name: 'XQ_6611_gamification', arm_name: 'B_Gamification' },
};

/** New accounts get each first run in turn, so that a person who signs up three times sees all of them. */
export function nextFirstRun({ accounts }: Service): FirstRun {
  const count = accounts.all().filter(({ firstRun }) => firstRun !== undefined).length;
  return FIRST_RUNS[count % FIRST_RUNS.length]!;
}

export function propertiesOf({ firstRun = 0, hasUsedOldApp = false }: UserRecord) {
  const isPersonal = firstRun !== 0;
  return {
    new_user_obe_v10_6: {
      new_user_flow: firstRun,
      show_microtemplate_toolbar: isPersonal,
      hide_template_pill: isPersonal,
      experiment_info: ARMS[firstRun],
    },
    // People who know the older button are shown what the new one can do.
    create_button_default_v10_6: {
      show_new_default_button: hasUsedOldApp,
      show_create_button_settings: hasUsedOldApp,
    },
    legacy_mobile_usage: { ios_used: hasUsedOldApp, android_used: false },
    onboarding_experience_flags: { existing_user: hasUsedOldApp },
  };
}
