/*
 * Checks which first run, if any, somebody is offered, and which template and use are read from
 * the promotions they have seen. Each row of the table goes through `answersFor`, which sets up
 * the account, the service's properties and the device and then draws `Answers`, whose one line of
 * text holds what the hooks say. The account lives in `known`, which the tests share, so it is
 * replaced before `layer.push`.
 */
import { expect, test } from 'vitest';
import { AppConfigContext } from '../../app/shell/AppConfig';
import { appStaticConfig, appTracingConfig } from '../../app/shell/configuration';
import {
  CadenzoContext,
  CadenzoPropState,
  defaultProps,
  getNodeID,
  PromotionID,
  UserPreferences,
  UserPreferencesContext,
} from '../../data';
import { testDataLayer } from '../../data/testDataLayer';
import { show } from '../../kit/testScreen';
import {
  isWithinADay,
  useIsGamificationOBEEligible,
  useIsPersonalizationOBEEligible,
  useNewUserOnboardingExperience,
} from './eligibility';
import { useGetPersonalizationSelection } from './SelectionFollower';

const HOUR = 3_600_000;

interface Person {
  flow?: number;
  /** Hours since the account was made. */
  age?: number;
  /**
   * Choices count as promotions too: having seen `PersonalizationTodo` means having picked the
   * to-do template.
   */
  seen?: readonly PromotionID[];
  testEnvironment?: boolean;
  isTablet?: boolean;
  isTold?: boolean;
}
function Answers() {
  const runs = {
    plain: useNewUserOnboardingExperience(),
    personal: useIsPersonalizationOBEEligible(),
    game: useIsGamificationOBEEligible(),
  };
  const { templateType, userType } = useGetPersonalizationSelection();
  // If two runs were due at once, both names would appear, so an expected text also proves that
  // the other runs aren't due.
  const due = Object.entries(runs).filter(([, isDue]) => isDue);
  return <p>{[...due.map(([name]) => name), templateType, userType].join(' ')}</p>;
}
let known = { created: 0, seen: new Set<unknown>() };
const layer = testDataLayer({
  me: () => ({ created: known.created }),
  Promotion: ({ id }) => ({ shownCount: Number(known.seen.has(id)) }),
});
async function answersFor({
  flow,
  age = 1,
  seen = [],
  testEnvironment = false,
  isTold = true,
  isTablet = false,
}: Person) {
  // An age of Infinity would give a time of -Infinity, so an unknown age becomes 0 instead. The
  // ids are stored as node ids, to match the ones that `Promotion` is asked for.
  known = { created: age === Infinity ? 0 : Date.now() - age * HOUR, seen: new Set(seen.map(getNodeID)) };
  // What the last test has followed is still followed for a while.
  await layer.push();
  const properties = { ...defaultProps, new_user_obe_v10_6: { new_user_flow: flow } };
  // Without `isTold` the properties still hold the flow, so that case shows that the state counts
  // and not just the value.
  const cadenzo = {
    cadenzoPropState: isTold ? CadenzoPropState.ValidFetched : CadenzoPropState.Default,
    cadenzoProps: properties,
    loading: false,
    translateCadenzoPartial: () => () => '',
  };
  const config = { ...appStaticConfig, tracingConfig: { ...appTracingConfig, filepath: '' } };
  const answers = (
    <AppConfigContext.Provider value={{ ...config, testEnvironment }}>
      <UserPreferencesContext.Provider value={{ userPrefs: new UserPreferences() }}>
        <CadenzoContext.Provider value={cadenzo}>
          <Answers />
        </CadenzoContext.Provider>
      </UserPreferencesContext.Provider>
    </AppConfigContext.Provider>
  );
  // The empty first drawing provides a device to change before the hooks run for the first time.
  const shown = await show(null);
  Object.assign(shown.device.host.device, { isTablet });
  await shown.redraw(answers);
  return shown;
}

test.each<[string, Person, string]>([
  ['of the plain run', { flow: 0 }, 'plain none none'],
  ['whose run the service hasn’t named yet', { flow: 0, isTold: false }, 'none none'],
  ['of the run that this app doesn’t have', { flow: 1 }, 'none none'],
  ['of the run with questions', { flow: 2 }, 'personal none none'],
  ['of the run with a goal', { flow: 3 }, 'game none none'],
  ['of the run with a goal, on a tablet', { flow: 3, isTablet: true }, 'plain none none'],
  ['of yesterday', { flow: 0, age: 25 }, 'none none'],
  ['whose age isn’t known', { flow: 0, age: Infinity }, 'none none'],
  ['who has been through it', { flow: 0, seen: [PromotionID.OnboardingExperienceForNewUsers] }, 'none none'],
  ['who knows an older app', { flow: 0, seen: [PromotionID.OBEExistingUsers] }, 'none none'],
  ['in an automated test', { flow: 2, testEnvironment: true }, 'none none'],
  [
    'with two templates gets the earlier one',
    { flow: 2, seen: [PromotionID.PersonalizationWriting, PromotionID.PersonalizationTodo] },
    'personal todo work',
  ],
  [
    'whose use is implied by the template',
    { flow: 2, seen: [PromotionID.PersonalizationResearch] },
    'personal research school',
  ],
  [
    'who has named another use than the template’s',
    { flow: 2, seen: [PromotionID.PersonalizationMeetings, PromotionID.PersonalizationUserPersonal] },
    'personal meeting-note personal',
  ],
  ['whose choices nobody reads', { flow: 0, seen: [PromotionID.PersonalizationTodo] }, 'plain none none'],
])('somebody new %s', async (_, person, expected) => {
  const { container } = await answersFor(person);
  await expect.poll(() => container.querySelector('p')?.textContent).toBe(expected);
  // The text could pass through the expected value while data is still coming in, so it has to be
  // the same 30 ms later.
  await new Promise((done) => setTimeout(done, 30));
  expect(container.querySelector('p')?.textContent).toBe(expected);
});

test('a first run that began on the first day isn’t broken off at its end', () => {
  const made = new Date(2026, 2, 28, 12).getTime();
  const after = (hours: number) => made + hours * HOUR;
  expect(isWithinADay(made, after(20))).toBe(true);
  expect(isWithinADay(made, after(60))).toBe(true);
  // At the same moment this account is a millisecond younger than the one above, yet it no longer
  // counts. A plain upper limit on the age can't replace the rule.
  expect(isWithinADay(made + 1, after(60))).toBe(false);
});
