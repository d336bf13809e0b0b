/** What the screen with a stack's name is opened for. */
export const StackOperations = { Create: 1, Rename: 2 } as const;
export type StackOperations = (typeof StackOperations)[keyof typeof StackOperations];
