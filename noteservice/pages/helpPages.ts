/** The help centre: a page for each of the articles that the app names, and a general one. */
import { type Html, html } from './html';

type Page = readonly [title: string, text: Html];

/**
 * Stands in wherever no article is found: for the start page of the help centre and for numbers
 * that ARTICLES doesn't have.
 */
const GENERAL: Page = [
  'Help',
  html`<h2>Writing</h2><p>Touch the green button to begin a note. It is kept as you write, also without a connection, and comes to your other devices as soon as there is one.</p>
<h2>Finding</h2><p>Notebooks, tags and shortcuts are in the menu at the bottom left. The magnifier looks through every note.</p>
<h2>Getting something back</h2><p>Deleted notes lie in the trash until you delete them there. Open one and restore it.</p>
<h2>Still stuck?</h2><p>Under Settings, Support, you can send a request to whoever runs this service.</p>`,
];
/** By the numbers that apps use for them. */
const ARTICLES: Readonly<Record<string, Page>> = {
  209125877: [
    'Clip web pages',
    html`<p>Install the app from your browser’s menu. Then open a page that you want to keep, touch Share, and choose Quilldex.</p>
<p>You choose the notebook, and the text and pictures become a note of yours. It stays as it is, even when the page changes or goes.</p>`,
  ],
  208314068: [
    'Add images',
    html`<p>Open a note for writing, touch + above the keyboard and choose Photos for pictures that you have, or Camera for new ones.</p>
<p>The camera also finds the edges of a page and makes a straight scan of it. Touch a picture in a note to see it large, to turn, cut or mark it.</p>`,
  ],
  208313688: [
    'Add documents',
    html`<p>Open a note for writing, touch + above the keyboard and choose File. Every kind of file can go into a note.</p>
<p>Touch a PDF in a note to read it there. You can also mark it and write on it.</p>`,
  ],
  208314418: [
    'Record audio',
    html`<p>Open a note for writing, touch + above the keyboard and choose Audio. You can go on writing while it records.</p>
<p>When you stop, the recording stands in the note, and plays there.</p>`,
  ],
  209005347: [
    'Save emails',
    html`<p>Your account has an address of its own: Settings, Account, Quilldex email. What is forwarded to it becomes a note.</p>
<p>This service runs on somebody’s own machine and receives no mail by itself. Ask whoever runs it whether mail gets there.</p>`,
  ],
};

/** Null for all other paths. */
export function helpPage(path: string): Page | null {
  // '/hc/en-us/articles/209125877-Clip' gives the number 209125877, since nothing is demanded
  // after the digits. '/hc/en-us' and '/hc/en-us/other' match without a number, and so does
  // '/hc/en-us/articles/x', where the pattern falls back to the slash alone. '/hc' by itself
  // doesn't match.
  const found = /^\/hc\/[\w-]+(?:\/articles\/(\d+)|\/|$)/.exec(path);
  // No match is null and passes straight through. A match without a number finds no article and
  // gets the general page. As the pattern captures nothing but digits, a name that objects
  // inherit, such as 'constructor', can't be looked up here.
  return found && (ARTICLES[found[1] ?? ''] ?? GENERAL);
}
