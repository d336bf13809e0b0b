// Runs before everything else: installs what is missing, builds what has changed, then does what was asked. Uses only Node's
// own modules, since nothing else may be installed yet.
import { spawn } from 'node:child_process';
import { createHash } from 'node:crypto';
import {
  accessSync,
  constants,
  existsSync,
  lstatSync,
  mkdirSync,
  readdirSync,
  readFileSync,
  statSync,
  writeFileSync,
} from 'node:fs';
import { delimiter, dirname, join } from 'node:path';
import { fileURLToPath } from 'node:url';

const root = dirname(dirname(fileURLToPath(import.meta.url)));
process.chdir(root);
const [task = 'start', ...rest] = process.argv.slice(2);

const fail = (text) => {
  console.error(text);
  process.exit(1);
};
const [major = 0, minor = 0] = process.versions.node.split('.').map(Number);
if (major < 20 || (major === 20 && minor < 19))
  fail(`Quilldex needs Node 20.19 or later; this is ${process.version}.`);

/** Runs a command, and resolves only if it succeeds. Other commands that are running at that time go on. */
const run = (command, args, options = {}) =>
  new Promise((done) => {
    const child = spawn(command, args, { stdio: 'inherit', ...options });
    child.on('error', (error) => fail(`${command} could not be started: ${error.message}`));
    child.on('exit', (status) => {
      if (status === 0) done();
      else process.exitCode = status ?? 1;
    });
  });
const bin = (name) => join('node_modules', '.bin', process.platform === 'win32' ? `${name}.cmd` : name);

async function install(folder = '.') {
  const wanted = createHash('sha256')
    .update(readFileSync(join(folder, 'package-lock.json')))
    .digest('hex');
  const packages = join(folder, 'node_modules');
  // The packages belong to another working copy.
  if (existsSync(packages) && lstatSync(packages).isSymbolicLink()) return;
  const mark = join(packages, '.installed');
  if (existsSync(mark) && readFileSync(mark, 'utf8') === wanted) return;
  console.log('Installing packages ...');
  const npm = process.platform === 'win32' ? 'npm.cmd' : 'npm';
  await run(npm, ['ci', '--no-audit', '--no-fund', '--loglevel=error'], { cwd: folder });
  writeFileSync(mark, wanted);
}

/** The latest time at which one of these files, or of those in these folders, was changed. */
function newest(paths) {
  let time = 0;
  for (const path of paths) {
    if (!existsSync(path)) continue;
    const stat = statSync(path);
    time = Math.max(time, stat.mtimeMs);
    if (stat.isDirectory()) time = Math.max(time, newest(readdirSync(path).map((name) => join(path, name))));
  }
  return time;
}
const SOURCES = [
  'core',
  'protocol',
  'qdml',
  'host',
  'datalayer',
  'ui',
  'pages',
  'noteservice',
  'tools',
  'public',
  'index.html',
  'vite.config.ts',
  'package-lock.json',
];
/** Features that `ui/data/features.ts` leaves off though all their screens are finished. They are switched on here. */
const finished = JSON.parse(readFileSync(join('tools', 'finished.json'), 'utf8'));
const features = process.env.VITE_FEATURES ?? finished.join();
const withFeatures = { env: { ...process.env, VITE_FEATURES: features } };
const buildApp = () => run(bin('vite'), ['build', '--logLevel', 'error'], withFeatures);
const buildTools = () =>
  run(bin('vite'), ['build', '--config', 'vite.server.config.ts', '--logLevel', 'error']);
async function build() {
  const mark = join('dist', '.built');
  const [built, builtFeatures] = existsSync(mark) ? readFileSync(mark, 'utf8').split(' ') : [];
  if (Number(built) >= newest(SOURCES) && builtFeatures === features) return;
  const time = newest(SOURCES);
  console.log('Building ...');
  await Promise.all([buildApp(), buildTools()]);
  mkdirSync('dist', { recursive: true });
  writeFileSync(mark, `${time} ${features}`);
}

const isOnPath = (names) =>
  names.some((name) =>
    (process.env.PATH ?? '').split(delimiter).some((dir) => {
      try {
        accessSync(join(dir, name), constants.X_OK);
        return true;
      } catch {
        return false;
      }
    }),
  );

/**
 * Finds the browsers for the tests: `CHROMIUM` and `FIREFOX`, those on PATH, or Debian's packages, which are then installed.
 * Only one test needs Firefox.
 */
async function findBrowsers() {
  const { common, windowless, firefox } = JSON.parse(readFileSync(join('tools', 'browsers.json'), 'utf8'));
  const { CHROMIUM, FIREFOX } = process.env;
  const hasChromium = () => CHROMIUM || isOnPath([...common, ...windowless]);
  const hasFirefox = () => FIREFOX || task !== 'test' || isOnPath(firefox);
  if (hasChromium() && hasFirefox()) return;
  if (existsSync('/etc/debian_version') && process.getuid?.() === 0) {
    console.log('Installing browsers for the tests ...');
    const install = 'apt-get install -y -qq';
    const commands = ['apt-get update -qq'];
    // Older systems lack the build without windows. Some tests are faster with it.
    if (!hasChromium()) commands.push(`${install} chromium chromium-headless-shell || ${install} chromium`);
    if (!hasFirefox()) commands.push(`${install} firefox-esr`);
    // What couldn't be installed is missed below.
    await run('sh', ['-c', [...commands, 'true'].join('; ')], {
      env: { ...process.env, DEBIAN_FRONTEND: 'noninteractive' },
      stdio: ['ignore', 'ignore', 'inherit'],
    });
  }
  if (!hasChromium()) fail('The tests need Chromium: install it, or name it in the variable CHROMIUM.');
  if (!hasFirefox()) console.log('There is no Firefox, so the test that runs the app in it is left out.');
}

/** Runs a command in place of this program, and ends with it. */
function become(command, args, options = {}) {
  const child = spawn(command, args, { stdio: 'inherit', ...options });
  for (const signal of ['SIGINT', 'SIGTERM']) process.on(signal, () => child.kill(signal));
  child.on('exit', (code, signal) => process.exit(signal ? 0 : (code ?? 0)));
}

/** What `npm run bench` can measure alone. */
const MEASURED = ['app', 'devices', 'quilldex', 'rxdb', 'search', 'store', 'typing', 'watermelon'];
const unknown =
  task === 'bench' && rest.find((word) => ![...MEASURED, '--json'].includes(word) && !Number(word));
if (unknown) fail(`There is no part ${unknown} to measure, only ${MEASURED.join(', ')}.`);

await Promise.all([install(), ['test', 'soak', 'bench'].includes(task) && findBrowsers()]);
switch (task) {
  case 'start':
    await build();
    become(process.execPath, [join('dist', 'server', 'serve.js'), ...rest], withFeatures);
    break;
  case 'dev':
    become(bin('vite'), ['--port', process.env.PORT ?? '8080', '--strictPort', ...rest], withFeatures);
    break;
  case 'test': {
    const isWhole = rest.length === 0;
    await Promise.all([
      isWhole && run(bin('tsc'), ['-b']),
      isWhole && run(bin('biome'), ['ci', '--error-on-warnings', '.']),
      build(),
    ]);
    become(bin('vitest'), ['run', ...rest]);
    break;
  }
  case 'soak':
    await build();
    become(process.execPath, [join('dist', 'server', 'soak.js'), ...rest]);
    break;
  case 'bench':
    await install('bench');
    await run(bin('tsc'), ['-b']);
    await run(bin('tsc'), ['-p', 'bench']);
    await run(bin('vite'), ['build', '--config', join('bench', 'vite.config.mts'), '--logLevel', 'error']);
    await Promise.all([buildApp(), buildTools()]);
    become(process.execPath, [join('dist', 'server', 'bench.js'), ...rest], withFeatures);
    break;
  case 'schema':
    await buildTools();
    become(process.execPath, [join('dist', 'server', 'schema.js'), ...rest]);
    break;
  default:
    fail(`Unknown task ${task}`);
}
