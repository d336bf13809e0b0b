/*
 * Picks the order of headers and bodies for the onboarding controller, from the service's
 * properties or from the lists below.
 */
import { useContext } from 'react';
import { CadenzoContext } from '../../data';
import { OnboardingController } from './OnboardingController';

/**
 * Eight headers stand against five bodies, so a position in one list says nothing about the other.
 */
const headers = [
  'welcome',
  'create',
  'choose',
  'great',
  'whatToGetDone',
  'almostDone',
  'notifications',
  'blank',
];
const bodies = [
  'tempBody',
  'userPicker',
  'chooseTemplatePicker',
  'onboardingPermissions',
  'noteCreationAnimation',
];

/** The first run with two questions. The service may order them in another way. */
export function PersonalizedOnboarding() {
  const { personalized_onboarding_props: properties } = useContext(CadenzoContext).cadenzoProps;
  // The cast checks nothing at run time. Each list falls back on its own when it is missing or
  // null, but an empty list from the service is used as it is.
  const order = (properties ?? {}) as { headers_order?: string[] | null; bodies_order?: string[] | null };
  return (
    <OnboardingController
      headersOrder={order.headers_order ?? headers}
      bodiesOrder={order.bodies_order ?? bodies}
    />
  );
}
