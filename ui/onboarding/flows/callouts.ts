import { idle, type UseFlow } from './flow';

export const useNonBusinessAccountNavCalloutFlow: UseFlow = () => idle;
export const useBusinessAccountNavCalloutFlow: UseFlow = () => idle;
