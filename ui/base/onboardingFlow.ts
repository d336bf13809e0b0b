import { host } from './host';

/** Heard by whoever runs the tours that show people around. */
const ONBOARDING_FLOW_NEXT = 'onboardingFlowNext';
/** Asks for the next step of the running tour. */
export const next = (): void => host().events.emit(ONBOARDING_FLOW_NEXT, undefined);
