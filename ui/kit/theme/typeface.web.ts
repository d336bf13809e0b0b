import './access.css';
import './selection.css';
import '@fontsource/source-sans-pro/300.css';
import '@fontsource/source-sans-pro/300-italic.css';
import '@fontsource/source-sans-pro/400.css';
import '@fontsource/source-sans-pro/400-italic.css';
import '@fontsource/source-sans-pro/600.css';
import '@fontsource/source-sans-pro/600-italic.css';
import '@fontsource/source-sans-pro/700.css';
import '@fontsource/source-sans-pro/700-italic.css';

// Under way before the first text asks for them.
for (const weight of [400, 600, 700]) document.fonts.load(`${weight} 1em "Source Sans Pro"`).catch(() => {});
