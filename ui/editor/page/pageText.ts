import { useEffect, useState } from 'react';
import { createLogger } from '../../../core/logger';

const logger = createLogger('editor');
let loaded: string | undefined;

/** The page is large, and the first list is shown without it. */
export async function loadPageText(): Promise<string> {
  loaded ??= (await import('virtual:editor-page')).default;
  return loaded;
}

/** At once when it has been loaded before. */
export function usePageText(isDark: boolean): string | undefined {
  const [html, setHtml] = useState(loaded);
  useEffect(() => {
    if (!html)
      loadPageText().then(setHtml, (error) => logger.error('The editor page could not be loaded', error));
  }, [html]);
  // A new text would load the page anew; once it runs, it is told of another theme.
  const [isDarkAtFirst] = useState(isDark);
  return isDarkAtFirst ? html?.replace('<html', '<html class="dark"') : html;
}
