import { defineFeature } from '../../app/shell/defineFeature';
import { OnboardingProvider } from './OnboardingProvider';
import { PersonalizationOnboardingProvider } from './PersonalizationOnboardingProvider';

export default defineFeature({ layers: { OnboardingProvider, PersonalizationOnboardingProvider } });
