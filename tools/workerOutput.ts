/** A single character of another alphabet makes a browser hold the whole file in two bytes a letter, and read it slowly. Saves 50 ms. */
export const oneByte = { charset: 'ascii' } as const;

/**
 * Browsers keep the compiled form of a file soon after it was loaded. SQLite's library may have run nothing by then, and would
 * be compiled anew at each start. With this first line all of it is compiled at once. Saves 30 ms.
 */
const COMPILE_ALL = '//# allFunctionsCalledOnLoad';

export const workerOutput = {
  ...oneByte,
  postBanner: ({ name }: { name: string }) => (name === 'sqlite' ? COMPILE_ALL : ''),
};
