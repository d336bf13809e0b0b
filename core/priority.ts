/** The order of work in the engine; screens subscribe with HIGH or LOW. */
export const Priority = {
  IMMEDIATE: 'IMMEDIATE',
  HIGH: 'HIGH',
  LOW: 'LOW',
  BACKGROUND: 'BACKGROUND',
  INITIAL_DOWNSYNC: 'INITIAL_DOWNSYNC',
} as const;
export type Priority = (typeof Priority)[keyof typeof Priority];
