import { useEffect, useState } from 'react';

let loaded: string | undefined;

/** The page is large, and the first list is shown without it. */
export async function loadPageText(): Promise<string> {
  loaded ??= (await import('virtual:editor-page')).default;
  return loaded;
}

/** At once when it has been loaded before. Without it no note can be shown, so the screen fails and offers another try. */
export function usePageText(isDark: boolean): string | undefined {
  const [html, setHtml] = useState(loaded);
  const [failure, setFailure] = useState<unknown>();
  useEffect(() => {
    if (!html) loadPageText().then(setHtml, setFailure);
  }, [html]);
  // A new text would load the page anew; once it runs, it is told of another theme.
  const [isDarkAtFirst] = useState(isDark);
  if (failure) throw failure;
  return isDarkAtFirst ? html?.replace('<html', '<html class="dark"') : html;
}
