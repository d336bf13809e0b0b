/*
 * Offers no tour here, since the hook returns the shared `idle`.
 */
import { idle, type UseFlow } from './flow';

export const useCreateButtonOBEFlow: UseFlow = () => idle;
