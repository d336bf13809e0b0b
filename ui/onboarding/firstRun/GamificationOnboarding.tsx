import { OnboardingController } from './OnboardingController';

const bodies = ['tempBody', 'goalPicker', 'userPicker', 'onboardingPermissions', 'recap'];
const headers = [
  'welcome',
  'letsGetSetup',
  'chooseGoal',
  'great',
  'whatAreYouUsingQuilldexFor',
  'almostDone',
  'notifications',
  'recap',
];

/** The first run of people who are asked for a goal. */
export const GamificationOnboarding = () => (
  <OnboardingController bodiesOrder={bodies} headersOrder={headers} />
);
