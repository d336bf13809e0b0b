import { type BrowserContext, chromium as playwright } from 'playwright-core';
import { chromium } from './chromium';

/** A busy machine gives poor figures, but a run of many minutes doesn't end for that. */
const PATIENCE_MS = 300_000;

type Options = NonNullable<Parameters<typeof playwright.launchPersistentContext>[1]>;
/** A browser on the files that the last one with this profile has left. */
export async function openBrowser(profile: string, options?: Options): Promise<BrowserContext> {
  const context = await playwright.launchPersistentContext(profile, {
    ...chromium,
    headless: true,
    ...options,
  });
  context.setDefaultTimeout(PATIENCE_MS);
  return context;
}
