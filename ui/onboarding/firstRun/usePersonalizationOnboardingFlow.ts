import { idle, type UseFlow } from '../flows/flow';

export const usePersonalizationOnboardingFlow: UseFlow = () => idle;
