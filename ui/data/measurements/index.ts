export * from './accessors';
export * from './measurement';
export * from './names';
