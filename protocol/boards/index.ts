export * from './homePlan';
export * from './model';
export * from './schemaManager';
export * from './scratchPad';
