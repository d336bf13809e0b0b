import { idle, type UseFlow } from '../flows/flow';

export const useRadicalOBEFlow: UseFlow = () => idle;
