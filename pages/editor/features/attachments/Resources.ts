import type { Node as PMNode } from 'prosemirror-model';
import type { NodeView } from 'prosemirror-view';
import { isTooLarge } from '../../../../core/imageSize';
import { placesOfWords } from '../../../../core/words';
import {
  isImage,
  mimeClassification,
  parseAttributes,
  parseStyle,
  ResourceClassification,
} from '../../../../qdml';
import { el } from '../../core/dom';
import { type IconName, icon } from '../../core/icons';
import type { CommonEditorResource, GalleryItem, PageTexts, ResourceDictionary } from '../../protocol';
import { isShownAsFile } from './media';

/** What a note's markup says about one attachment. */
export interface MediaAttributes {
  hash: string;
  reference?: string;
  type: string;
  style: string;
  rest: string;
}

const units = ['B', 'kB', 'MB', 'GB'];

function sizeText(bytes: number, locale?: string): string {
  const power = bytes < 1000 ? 0 : Math.min(Math.floor(Math.log10(bytes) / 3), units.length - 1);
  const number = (bytes / 1000 ** power).toLocaleString(locale, { maximumSignificantDigits: 3 });
  return `${number} ${units[power]}`;
}

/** As a clock shows it: 0:42, 1:05:00. */
function lengthText(seconds: number): string {
  const whole = Math.max(1, Math.round(seconds));
  const [hours, minutes] = [Math.floor(whole / 3600), Math.floor(whole / 60) % 60];
  const two = (part: number) => String(part).padStart(2, '0');
  return `${hours ? `${hours}:${two(minutes)}` : minutes}:${two(whole % 60)}`;
}

const icons: Partial<Record<ResourceClassification, IconName>> = {
  [ResourceClassification.Image]: 'image',
  [ResourceClassification.Audio]: 'audio',
  [ResourceClassification.Video]: 'video',
};
const iconOf = (mime: string): IconName => icons[mimeClassification(mime)] ?? 'file';

/**
 * What is known of the attachments and their files. None of it belongs to the document: states and files come and go
 * without an undo step. A placeholder is found by its reference also after its upload gave it a hash, so that undo can
 * bring it back.
 */
export class Resources {
  texts: PageTexts = {};
  /** Marked in pictures, too, where it is known what is written there. */
  searchedWords: readonly string[] = [];
  locale: string | undefined;
  private readonly items = new Map<string, CommonEditorResource>();
  private readonly urls = new Map<Blob, string>();
  private readonly drawings = new Map<Drawing, Element>();
  private readonly asked = new Set<string>();
  private readonly seen = new WeakSet<Drawing>();
  private readonly need: (resource: CommonEditorResource) => void;
  /** Wants a file that wasn't taken in. */
  readonly uploadAgain: (reference: string) => void;
  private readonly needLength: (sound: { hash: string; url: string }) => void;
  private readonly observer: IntersectionObserver;

  constructor(
    need: (resource: CommonEditorResource) => void,
    uploadAgain: (reference: string) => void = () => {},
    needLength: (sound: { hash: string; url: string }) => void = () => {},
  ) {
    this.need = need;
    this.needLength = needLength;
    this.uploadAgain = uploadAgain;
    this.observer = new IntersectionObserver(
      (entries) => {
        for (const { isIntersecting, target } of entries) {
          if (!isIntersecting) continue;
          this.observer.unobserve(target);
          const drawing = this.drawingAt(target);
          if (!drawing) continue;
          this.seen.add(drawing);
          this.askFor(drawing);
        }
      },
      { rootMargin: '600px 0px' },
    );
  }

  /** A picture that came into view needs its file; a card shows what is known, and how long a sound lasts. */
  askFor(drawing: Drawing): void {
    const resource = this.find(drawing.media);
    this.askForLength(drawing, resource);
    const key = resource.hash ?? resource.reference;
    if (
      !key ||
      !resource.url ||
      resource.blob ||
      !drawing.isImage ||
      !this.seen.has(drawing) ||
      this.asked.has(key)
    )
      return;
    this.asked.add(key);
    this.need(resource);
  }

  private askForLength(drawing: Drawing, { hash, url, mime, state, seconds }: CommonEditorResource): void {
    // Only a file that is on the device can tell, which it may be later.
    const question = `${hash} ${state === 'loaded'}`;
    const isAsked = this.asked.has(question) || !this.seen.has(drawing);
    if (
      !hash ||
      !url ||
      mimeClassification(mime) !== ResourceClassification.Audio ||
      seconds !== undefined ||
      isAsked
    )
      return;
    this.asked.add(question);
    this.needLength({ hash, url });
  }

  /** Forgets the attachments of the note before. */
  reset(dictionary: ResourceDictionary | CommonEditorResource[] = {}): void {
    this.items.clear();
    this.asked.clear();
    this.freeFiles();
    this.update(Object.values(dictionary));
  }

  freeFiles(): void {
    for (const url of this.urls.values()) URL.revokeObjectURL(url);
    this.urls.clear();
  }

  /** Adds attachments or the given fields of known ones, and draws them anew. */
  update(resources: readonly CommonEditorResource[]): void {
    for (const patch of resources) {
      const placeholder = this.byKey(patch.reference);
      // A reference may also name the attachment that this one replaces, which undo can bring back.
      const isSame = placeholder && (!patch.hash || !placeholder.hash || placeholder.hash === patch.hash);
      const known = this.byKey(patch.hash) ?? (isSame ? placeholder : {});
      const given = Object.fromEntries(Object.entries(patch).filter(([, value]) => value !== undefined));
      const resource = Object.assign(known, given);
      if (resource.hash) this.items.set(resource.hash, resource);
      if (patch.reference && (isSame || !placeholder)) this.items.set(patch.reference, resource);
    }
    for (const drawing of this.drawings.keys()) drawing.draw();
  }

  readonly has = (key: string): boolean => this.items.has(key);

  private byKey(key?: string) {
    return key ? this.items.get(key) : undefined;
  }

  find({ hash, reference, type, style }: MediaAttributes): CommonEditorResource {
    const known = this.byKey(hash) ??
      this.byKey(reference) ?? { ...(hash && { hash }), ...(reference && { reference }), mime: type };
    return isShownAsFile(style) ? { ...known, viewAs: 'attachment' } : known;
  }

  /** In reading mode, each attachment is a button that opens it, for the keyboard too. */
  isReading = false;
  setReading(isReading: boolean): void {
    this.isReading = isReading;
    for (const drawing of this.drawings.keys()) drawing.setReading(isReading);
  }

  get missing(): string {
    return this.texts.downloadFailed ?? 'Not available';
  }

  fileUrl(blob: Blob): string {
    let url = this.urls.get(blob);
    if (!url) {
      url = URL.createObjectURL(blob);
      this.urls.set(blob, url);
    }
    return url;
  }

  watch(drawing: Drawing, element: Element): void {
    this.drawings.set(drawing, element);
    this.observer.observe(element);
  }

  unwatch(drawing: Drawing): void {
    const element = this.drawings.get(drawing);
    if (element) this.observer.unobserve(element);
    this.drawings.delete(drawing);
  }

  drawingAt(element: Element): Drawing | undefined {
    for (const [drawing, dom] of this.drawings) if (dom === element) return drawing;
    return undefined;
  }

  /** All images of the note in their order, and which of them is the wanted one. */
  gallery(isWanted: (drawing: Drawing) => boolean): { items: GalleryItem[]; startIndex: number } {
    const drawings = [...this.drawings]
      .filter(([drawing]) => drawing.isImage)
      .sort(([, a], [, b]) => (a.compareDocumentPosition(b) & Node.DOCUMENT_POSITION_FOLLOWING ? -1 : 1))
      .map(([drawing]) => drawing);
    const items = drawings.map(({ media, dom }) => {
      const { blob: _, ...resource } = this.find(media);
      const { naturalWidth = 0, naturalHeight = 0 } = dom.querySelector('img') ?? {};
      return {
        resource,
        naturalWidth: naturalWidth || resource.width || 0,
        naturalHeight: naturalHeight || resource.height || 0,
        isPart: dom.closest('.locked') !== null,
      };
    });
    return { items, startIndex: drawings.findIndex(isWanted) };
  }
}

/** The note's own file, which can be had later; one that has no address yet may be on its way, or was never taken in. */
const isAway = ({ state, url, reference }: CommonEditorResource): boolean =>
  url ? state === 'error' : !state && !reference;

/** The marks over the words of a picture that were searched for. */
export function marksIn({ recognition }: CommonEditorResource, words: readonly string[]): HTMLElement[] {
  const [width, height] = [Number(recognition?.width), Number(recognition?.height)];
  if (!recognition || !width || !height) return [];
  const isFound = (text: string) => placesOfWords(text, words).length > 0;
  return recognition.items
    .filter(({ text }) => text.some(isFound))
    .map((item) => {
      const mark = el('span', { className: 'found' });
      const part = (length: string, whole: number) => `${(100 * Number(length)) / whole}%`;
      mark.style.left = part(item.x, width);
      mark.style.top = part(item.y, height);
      mark.style.width = part(item.width, width);
      mark.style.height = part(item.height, height);
      return mark;
    });
}

/** One attachment in the note: an image with its place kept free until it is there, or a card with name and size. */
export class Drawing implements NodeView {
  readonly dom: HTMLElement = el('span', { className: 'media' });
  media: MediaAttributes;
  private readonly resources: Resources;
  private drawn = '';
  /** Whose picture is seen. */
  private shown: CommonEditorResource | undefined;

  constructor(resources: Resources, media: MediaAttributes) {
    this.resources = resources;
    this.media = media;
    this.draw();
    resources.watch(this, this.dom);
  }

  setReading(isReading: boolean): void {
    const canOpen = isReading && !this.isRefused;
    this.dom.role = canOpen ? 'button' : 'group';
    // Within a text that is written in, it would take the caret's focus.
    if (canOpen) this.dom.tabIndex = 0;
    else this.dom.removeAttribute('tabindex');
  }

  /** It was never taken in, so there is nothing to open. */
  private get isRefused(): boolean {
    const { state, url } = this.resources.find(this.media);
    return state === 'error' && !url;
  }

  get isImage(): boolean {
    const { mime, viewAs } = this.resources.find(this.media);
    // A refused one shows its name.
    return isImage(mime) && viewAs !== 'attachment' && !this.isRefused;
  }

  update(node: PMNode): boolean {
    if (node.type.name !== 'media') return false;
    this.media = node.attrs as MediaAttributes;
    this.draw();
    return true;
  }

  draw(): void {
    const known = this.resources.find(this.media);
    const { blob, ...resource } = known;
    const key = JSON.stringify([resource, this.media, !!blob]);
    if (key === this.drawn) return;
    this.drawn = key;
    const { dom } = this;
    this.setReading(this.resources.isReading);
    if (this.isImage) this.drawImage(known);
    else this.drawCard(resource);
    this.resources.askFor(this);
    if (resource.state !== 'loading') return;
    const { progress } = resource;
    const sign = el('span', { className: progress === undefined ? 'busy' : 'progress' });
    if (progress !== undefined) sign.style.setProperty('--done', String(Math.max(progress, 0.04)));
    // On a card it takes the place of the file's kind.
    const kind = progress === undefined && dom.querySelector('.kind');
    if (kind) kind.replaceChildren(sign);
    else dom.append(sign);
  }

  private nameOf({ filename }: CommonEditorResource): string {
    return filename || (this.resources.texts.attachment ?? 'Attachment');
  }

  private drawImage(known: CommonEditorResource) {
    const { dom } = this;
    const { blob, ...resource } = known;
    const name = this.nameOf(resource);
    // The picture itself says it.
    dom.ariaLabel = blob ? null : name;
    const away = !blob && isAway(resource);
    dom.className = `media image ${blob ? '' : 'waiting'} ${away ? 'error' : (resource.state ?? '')}`;
    // Size as the note gives it, else the picture's own; its height is known before the picture is.
    const sizes = Object.fromEntries([...parseAttributes(this.media.rest), ...parseStyle(this.media.style)]);
    const isPart = sizes.width?.includes('%');
    const given = isPart ? 0 : Number.parseFloat(sizes.width ?? '');
    // A part of the height would be one of a line that is as high as the picture.
    const givenHeight = isPart || sizes.height?.includes('%') ? 0 : Number.parseFloat(sizes.height ?? '');
    // One of the two alone says nothing of the picture's form.
    const [formWidth, formHeight] =
      given && givenHeight ? [given, givenHeight] : [resource.width, resource.height];
    const form = formWidth && formHeight ? formWidth / formHeight : 0;
    const width = given || (givenHeight && form ? givenHeight * form : resource.width);
    dom.style.setProperty(
      '--width',
      isPart ? `${Number.parseFloat(sizes.width!)}%` : width ? `${width}px` : '',
    );
    dom.style.setProperty('--form', form ? `${form}` : '');
    const ratio = form ? `${formWidth} / ${formHeight}` : '';
    dom.style.aspectRatio = blob ? '' : ratio;
    if (blob) {
      const image = dom.querySelector('img') ?? el('img', { draggable: false });
      const url = this.resources.fileUrl(blob);
      // A file that was taken in lies elsewhere. Its picture would vanish while it is decoded again.
      const isSeen = this.shown === known && image.naturalWidth > 0;
      const isHuge = () => isTooLarge({ width: image.naturalWidth, height: image.naturalHeight });
      if (image.src !== url && !isSeen) {
        image.src = url;
        // Browsers decode only what is seen. One that was seen before, as in a line that is drawn anew, is there at once.
        if (!image.naturalWidth || isHuge()) image.style.visibility = 'hidden';
      }
      image.onload = () => {
        image.style.visibility = '';
        if (!isHuge()) return;
        known.viewAs = 'attachment';
        this.draw();
      };
      this.shown = known;
      image.alt = name;
      image.className = resource.mime === 'image/jpeg' ? 'photo' : '';
      // Until it is there. The size that others have noted may be that of a photo before it was turned.
      image.style.aspectRatio = ratio && `auto ${ratio}`;
      // Not every image is one that the browser can show.
      image.onerror = () => this.drawCard(resource);
      dom.replaceChildren(image, ...marksIn(resource, this.resources.searchedWords));
    } else if (away)
      dom.replaceChildren(icon('offline'), el('span', { className: 'details' }, this.resources.missing));
    else dom.replaceChildren(icon('image'));
  }

  private drawCard(resource: CommonEditorResource) {
    const { texts, locale, uploadAgain } = this.resources;
    const mime = resource.mime ?? '';
    const { state, filesize, reference, seconds } = resource;
    const isRecording = state === 'capturing';
    const { isRefused } = this;
    const away = isAway(resource);
    const failed = away ? 'offline' : isRefused && 'failed';
    const sign = failed || (isRecording ? 'microphone' : iconOf(mime));
    const missing = away && this.resources.missing;
    const refused = isRefused && (texts.uploadFailed ?? 'Not added');
    const doing = isRecording && (texts.recording ?? 'Recording');
    const details = missing || refused || doing || (filesize ? sizeText(filesize, locale) : '');
    const extension = /\.(\w{1,5})$/.exec(resource.filename ?? '')?.[1]?.toUpperCase();
    const name = this.nameOf(resource);
    const about = [seconds && lengthText(seconds), extension, details].filter(Boolean).join(' · ');
    this.dom.ariaLabel = `${name} ${about}`.trim();
    this.dom.className = `media file ${state ?? ''}`;
    this.dom.removeAttribute('style');
    this.dom.replaceChildren(
      el('span', { className: `kind ${sign}` }, icon(sign)),
      el(
        'span',
        { className: 'about' },
        // It may be too long for its line.
        el('span', { className: 'name', title: name }, el('bdi', {}, name)),
        el('span', { className: 'details' }, about),
      ),
      isRefused && reference
        ? el(
            'button',
            { className: 'again', onclick: () => uploadAgain(reference) },
            texts.tryAgain ?? 'Try again',
          )
        : '',
    );
  }

  selectNode(): void {
    this.dom.classList.add('selected');
  }

  deselectNode(): void {
    this.dom.classList.remove('selected');
  }

  /** What is in the card takes its touches itself. */
  stopEvent({ target }: Event): boolean {
    return target instanceof Element && target.closest('button') !== null;
  }

  ignoreMutation(): boolean {
    return true;
  }

  destroy(): void {
    this.resources.unwatch(this);
  }
}
