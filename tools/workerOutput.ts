/**
 * A single non-Latin character makes a browser keep the whole file with two bytes for each letter, and read it slowly. Saves
 * 50 ms.
 */
export const oneByte = { charset: 'ascii' } as const;

/**
 * Browsers keep the compiled form of a file soon after it was loaded. At that time, none of SQLite's library may have run
 * yet, and it would be compiled again at each start. This first line compiles all of it at once. Saves 30 ms.
 */
const COMPILE_ALL = '//# allFunctionsCalledOnLoad';

export const workerOutput = {
  ...oneByte,
  postBanner: ({ name }: { name: string }) => (name === 'sqlite' ? COMPILE_ALL : ''),
};
