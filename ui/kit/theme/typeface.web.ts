import './selection.css';
import '@fontsource/source-sans-pro/300.css';
import '@fontsource/source-sans-pro/300-italic.css';
import '@fontsource/source-sans-pro/400.css';
import '@fontsource/source-sans-pro/400-italic.css';
import '@fontsource/source-sans-pro/600.css';
import '@fontsource/source-sans-pro/600-italic.css';
import '@fontsource/source-sans-pro/700.css';
import '@fontsource/source-sans-pro/700-italic.css';

const longestWait = 1000;
/** Settles when the first screen can be drawn in its own letters, or shouldn't wait for them any longer. */
export const typefaceReady: Promise<unknown> = Promise.race([
  Promise.allSettled([400, 600, 700].map((weight) => document.fonts.load(`${weight} 1em "Source Sans Pro"`))),
  new Promise((resolve) => setTimeout(resolve, longestWait)),
]);
