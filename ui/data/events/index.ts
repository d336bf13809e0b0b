export * from './accessors';
export * from './clientEvents';
export * from './texts';
