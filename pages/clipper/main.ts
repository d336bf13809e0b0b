/*
 * Shows a page that the parent window hands over and turns it into note content. Commands come
 * through a message port: `show` draws the page and asks for its pictures, `file` fills them in
 * one by one, and `clip` asks for the result, which waits until each picture is settled. `shown`
 * and `isWanted` carry this state between the commands.
 */
import { type Clip, clipOf, clipped, withFiles } from './clip';
import type { ClippedFile, ClipperCommand, ClipperMessage, ClipSource } from './protocol';

let port: MessagePort | undefined;
const post = (message: ClipperMessage) => port?.postMessage(message);

/**
 * `files` runs parallel to `pictures`: undefined means no answer yet, null means that there is no
 * file.
 */
let shown: (Clip & { source: ClipSource; files: (ClippedFile | null | undefined)[] }) | undefined;
let isWanted = false;
const main = document.querySelector('main')!;

function clipWhenWhole(): void {
  // Goes through `pictures`, since `files` may have holes: if only the second of two files has
  // come, index 0 is still undefined and the clip waits.
  if (!isWanted || !shown || shown.pictures.some((_, i) => shown!.files[i] === undefined)) return;
  // Reset first, so that a file which comes later doesn't send the clip again.
  isWanted = false;
  const { files, source, title } = shown;
  const text = withFiles(shown, files);
  // Words or markup that another app shares come from no page.
  post({ name: 'clipped', noteContent: source.source ? clipped(text, source.source, title) : text });
}

const commands = {
  show({ source }: { source: ClipSource }) {
    const clip = clipOf(source);
    shown = { ...clip, source, files: [] };
    post({ name: 'title', title: clip.title });
    main.innerHTML = clip.markup;
    if (source.source) {
      const heading = document.createElement('h1');
      // Set as text, so that a title such as "a <b> c" isn't read as markup.
      heading.textContent = clip.title;
      main.prepend(heading);
    }
    for (const url of clip.pictures) post({ name: 'wanted', url });
    post({ name: 'shown' });
  },
  file({ url, file }: { url: string; file: ClippedFile | null }) {
    const index = shown?.pictures.indexOf(url) ?? -1;
    // A file for a page that has since been replaced finds no index here and is dropped, unless
    // the new page wants the same address.
    if (!shown || index < 0) return;
    shown.files[index] = file;
    const address = file && URL.createObjectURL(file.data);
    for (const media of main.querySelectorAll(`qd-media[hash="picture${index}"]`)) {
      const picture = document.createElement('img');
      picture.alt = '';
      if (address) picture.src = address;
      if (address) media.replaceWith(picture);
      else media.replaceWith(shown.descriptions[index]!);
    }
    clipWhenWhole();
  },
  clip() {
    isWanted = true;
    clipWhenWhole();
  },
};

window.addEventListener('message', (event) => {
  const [given] = event.ports;
  if (event.source !== window.parent || !given) return;
  port = given;
  port.onmessage = ({ data }: MessageEvent<ClipperCommand>) => {
    try {
      // The type of `data` isn't narrowed along with its name, hence the cast. Whatever the
      // command throws goes back to the app as `failed`.
      commands[data.name](data as never);
    } catch (error) {
      post({ name: 'failed', reason: String(error) });
    }
  };
});
// A link would lead to another page within this one.
document.addEventListener('click', (event) => event.preventDefault(), true);
