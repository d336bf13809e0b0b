import { corners, space } from '../../kit';

/** Of the cards about a goal, which stand below each other. */
export const cardFrame = { marginHorizontal: space.lg, borderRadius: corners.card } as const;
