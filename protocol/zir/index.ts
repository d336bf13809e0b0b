/** Signing in at the authentication platform. The page runs the sign-in, the worker renews and revokes its tokens. */
export * from './account';
export * from './failures';
export * from './http';
export * from './oauth';
export * from './request';
export * from './requestor';
export * from './zirAuth';
