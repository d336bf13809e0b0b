import { idle, type UseFlow } from '../flows/flow';

export const useGamificationFlow: UseFlow = () => idle;
