// The one entry to the data that screens show, the user's settings, and what is told of their use.

export * from '../base/navigationMethods';
export * from './build';
export * from './client';
export * from './dates';
export * from './dateTexts';
export * from './device';
export * from './documents';
export * from './events';
export * from './experiments';
export * from './failures';
export * from './features';
export * from './files';
export * from './labels';
export * from './lastCall';
export * from './lifecycle';
export * from './links';
export * from './measurements';
export * from './NoteListQuery';
export * from './observables';
export * from './people';
export * from './preferences';
export * from './promotionIDs';
export * from './promotions';
export * from './schemaEnums.generated';
export * from './schemaFields';
export * from './timing';
