import { type BrowserContext, chromium as playwright } from 'playwright-core';
import { chromium } from './chromium';

/** A busy machine gives poor figures, but shouldn't end a run of many minutes. */
const PATIENCE_MS = 300_000;

type Options = NonNullable<Parameters<typeof playwright.launchPersistentContext>[1]>;
/** Opens a browser with a profile. The next one with the same profile finds its files. */
export async function openBrowser(profile: string, options?: Options): Promise<BrowserContext> {
  const context = await playwright.launchPersistentContext(profile, {
    ...chromium,
    headless: true,
    ...options,
  });
  context.setDefaultTimeout(PATIENCE_MS);
  return context;
}
