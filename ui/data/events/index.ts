export * from './accessors';
export * from './clientEvents';
export * from './noteListTexts';
export * from './texts';
