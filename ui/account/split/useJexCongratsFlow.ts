import { idle, type UseFlow } from '../../onboarding/flows/flow';

export const useJexCongratsFlow: UseFlow = () => idle;
