import { fork } from 'node:child_process';
import { mkdtempSync, rmSync, writeFileSync } from 'node:fs';
import { tmpdir } from 'node:os';
import { join } from 'node:path';
import { build } from 'vite';
import { onTestFinished } from 'vitest';

/**
 * Builds a program, whose imports name files of this folder, for tests that kill it. Each call of what is returned starts it
 * in a process of its own.
 */
export async function testProgram(source: string) {
  const outDir = mkdtempSync(join(tmpdir(), 'program-'));
  onTestFinished(() => rmSync(outDir, { recursive: true, force: true }));
  const path = join(outDir, 'program.ts');
  writeFileSync(path, source.replace(/(?<= from ')\.(?=\/)/g, import.meta.dirname));
  await build({
    logLevel: 'error',
    configFile: false,
    publicDir: false,
    build: {
      ssr: path,
      outDir,
      emptyOutDir: false,
      rolldownOptions: { output: { entryFileNames: 'program.mjs' } },
    },
  });
  return (...args: string[]) => fork(join(outDir, 'program.mjs'), args);
}
