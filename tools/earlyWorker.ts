import { createHash } from 'node:crypto';

/**
 * The page is dark from its first moment on, if that is the theme kept by `UserPreferences` in `ui/data`. If none can be read,
 * the device's counts.
 */
const setDark = `{
let theme;
try{({theme}=JSON.parse(localStorage['Preferences:::GLOBAL']))}catch{}
if(theme==='Dark'||theme!=='Light'&&matchMedia('(prefers-color-scheme:dark)').matches)document.documentElement.className='dark';
}`;

/**
 * A script for the page itself: the data layer's worker begins with its program before the app's first file has come.
 * Saves 50 ms, and 110 ms at a reload. One that fails is made anew by the app, which tells of it. `loadWorker` in
 * `host/web/worker.ts` takes it over.
 */
export function earlyWorker(files: readonly string[]): { script: string; hash: string } {
  const file = files.find((name) => /\/vellora-core\.worker-[^/]+\.js$/.test(name));
  if (!file) throw new Error('The data layer’s worker is not in the build');
  const options = "{type:'module',name:'vellora-core.worker'}";
  const script = `(earlyWorker=new Worker('/${file}',${options})).onerror=()=>{delete globalThis.earlyWorker};${setDark}`;
  return { script, hash: `sha256-${createHash('sha256').update(script).digest('base64')}` };
}
