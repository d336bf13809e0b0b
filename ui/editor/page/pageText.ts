import { useEffect, useState } from 'react';

let loaded: string | undefined;

/** Loads the page separately, since it is large, and the first list doesn't need it. */
export async function loadPageText(): Promise<string> {
  loaded ??= (await import('virtual:editor-page')).default;
  return loaded;
}

/**
 * The text of the page, at once if it was loaded before. Without it, no note can be shown, so the screen fails and offers
 * another try.
 */
export function usePageText(isDark: boolean): string | undefined {
  const [html, setHtml] = useState(loaded);
  const [failure, setFailure] = useState<unknown>();
  useEffect(() => {
    if (!html) loadPageText().then(setHtml, setFailure);
  }, [html]);
  // Another text would load the page again. A running page is told about a new theme.
  const [isDarkAtFirst] = useState(isDark);
  if (failure) throw failure;
  return isDarkAtFirst ? html?.replace('<html', '<html class="dark"') : html;
}
