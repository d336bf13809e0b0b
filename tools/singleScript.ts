import { build, type Rollup } from 'vite';

interface Options {
  minify?: boolean;
  /** Names in the program, and the text that is put in their place. */
  define?: Record<string, string>;
}
/** Builds a program that has to be one script, without modules. */
export async function singleScript(
  file: string,
  { minify = true, define = {} }: Options = {},
): Promise<Rollup.OutputChunk> {
  const result = await build({
    configFile: false,
    logLevel: 'warn',
    define,
    build: {
      write: false,
      minify,
      target: 'es2022',
      rolldownOptions: { input: file, output: { format: 'iife' } },
    },
  });
  const [output] = 'output' in result ? [result] : Array.isArray(result) ? result : [];
  const chunk = output?.output[0];
  if (chunk?.type !== 'chunk') throw new Error(`${file} gave no script`);
  return chunk;
}
