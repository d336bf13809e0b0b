/**
 * Contact cards in notes. Every program that shows notes knows them by the markers in their styles, so a card is never
 * written anew: only what was changed is, and everything else keeps its bytes.
 */
import { getAttribute, parseStyle } from './attributes';
import { type Contact, type ContactEntry, type ContactGroupName, socialNetworks } from './contact';
import { decodeEntities, escapeAttribute, escapeText } from './entities';
import { addAtEnd } from './media';
import { parseQdml, type QdmlElement, type QdmlNode, serializeQdml } from './tree';

/**
 * Without a hash the photo is ignored; without a type it is written as `image/jpeg`.
 */
interface Photo {
  hash?: string;
  mime?: string;
}

/** Marks the place of a part that the card doesn't have yet. */
const placeholder = (name: string) => `<!--x-quilldex:${name}-->`;

/**
 * Escapes both the address and the text, so callers must pass them unescaped or entities would be
 * escaped twice.
 */
const link = (href: string, text: string) => `<a href="${escapeAttribute(href)}">${escapeText(text)}</a>`;
const WEB = /^http:\/\//i;
const webAddress = (address: string) => (/^https?:/i.test(address) ? address : `http://${address}`);
const webLink = (address: string) => link(webAddress(address), address.replace(WEB, ''));
const profileLink = (address: string) => link(webAddress(address), address);
const handleLink = (handle: string) =>
  link(/[./]/.test(handle) ? webAddress(handle) : `http://twitter.com/${handle.replace(/^@/, '')}`, handle);

const mapLink = (address: string) => link(`http://maps.google.com/?q=${encodeURI(address)}`, address);

/**
 * Describes one sort of line for both directions: `marker` recognizes it when a card is read, and
 * the other fields decide where and how it is written.
 */
interface Kind {
  group: ContactGroupName;
  /** Absent for web addresses, which have none. */
  marker?: string;
  /**
   * Name of the comment that keeps the position while the card has no line of this kind.
   */
  place: string;
  /** The style of the whole line, with the name before the value. */
  style: string;
  /** The value is beside its name, not below it. */
  isInline?: boolean;
  /** The line has a row of its own within its column. */
  hasRow?: boolean;
  /** In the colour of the text, not in grey. */
  isPlain?: boolean;
  /**
   * Takes plain text and returns markup, so each implementation has to do the escaping.
   */
  write(value: string): string;
}
const mailLink = (address: string) => link(`mailto:${address}`, address);
const WRAP = 'word-wrap: break-word;';
const editable = (marker: string, between = '') =>
  `x-quilldex:${marker};${between}-quilldex-editable:${marker};`;
const wrapped = (marker: string) => `${editable(marker, ' ')} ${WRAP}`;
/** In the order of the card. */
const kinds: readonly Kind[] = [
  {
    group: 'email',
    marker: 'email',
    place: 'emails',
    style: wrapped('email'),
    hasRow: true,
    write: mailLink,
  },
  {
    group: 'phone',
    marker: 'phone',
    place: 'phones',
    style: wrapped('phone'),
    isInline: true,
    write: escapeText,
  },
  { group: 'social', marker: 'twitter', place: 'twitters', style: wrapped('twitter'), write: handleLink },
  { group: 'website', place: 'web', style: WRAP, write: webLink },
  {
    group: 'social',
    marker: 'linkedin',
    place: 'linkedin',
    style: editable('linkedin') + WRAP,
    hasRow: true,
    isPlain: true,
    write: profileLink,
  },
  {
    group: 'social',
    marker: 'facebook',
    place: 'facebook',
    style: editable('facebook') + WRAP,
    hasRow: true,
    isPlain: true,
    write: profileLink,
  },
  {
    group: 'address',
    marker: 'address',
    place: 'place-address',
    style: editable('address'),
    hasRow: true,
    isPlain: true,
    write: mapLink,
  },
];
/**
 * `empty` is markup, written unescaped when the text is blank. It must read back as an empty
 * string, as a no-break space and a comment both do; otherwise the part would seem changed at the
 * next comparison.
 */
const texts = {
  fullName: { marker: 'display-as', empty: '' },
  title: { marker: 'contact-title', empty: '&nbsp;' },
  organization: { marker: 'contact-org', empty: '&nbsp;' },
  notes: { marker: 'note-body', empty: placeholder('note-body') },
} as const;
type TextName = keyof typeof texts;

// Reading

interface Place {
  node: QdmlNode;
  marker: string | undefined;
  /**
   * The element whose `children` hold `node`. Editing that array is how a line is removed or
   * added.
   */
  parent: QdmlElement;
  /**
   * Undefined for the outermost nodes, whose parent is the root that `parse` makes up.
   */
  above: Place | undefined;
}
/**
 * Lists all nodes below `parent` in document order, each before its own descendants. `cardOf` and
 * `changeContact` depend on that order. The list is a snapshot: nodes that `fill` or
 * `replaceLines` put into the tree later aren't in it.
 */
function placesIn(parent: QdmlElement, above?: Place, places: Place[] = []): Place[] {
  for (const node of parent.children) {
    const place = { node, marker: markerOf(node), parent, above };
    places.push(place);
    if (node.kind === 'element') placesIn(node, place, places);
  }
  return places;
}
/**
 * An element with `x-quilldex:email; -quilldex-editable:email;` has the marker "email"; the second
 * declaration is another property and doesn't count.
 */
const markerOf = (node: QdmlNode): string | undefined =>
  node.kind === 'element'
    ? parseStyle(getAttribute(node.attributes, 'style') ?? '').find(([name]) => name === 'x-quilldex')?.[1]
    : undefined;

/**
 * Comments contribute nothing and `br` becomes a line break. With `isName` the value elements are
 * skipped, so `<b>work</b> <span style="x-quilldex:value;">1</span>` gives just "work ".
 */
const rawText = (nodes: readonly QdmlNode[], isName = false): string =>
  nodes
    .map((node) => {
      if (node.kind === 'text') return decodeEntities(node.raw);
      if (node.kind !== 'element' || (isName && markerOf(node) === 'value')) return '';
      return node.name === 'br' ? '\n' : rawText(node.children, isName);
    })
    .join('');
/**
 * `\s` also matches the no-break space, which is why a title of `&nbsp;` reads as empty.
 */
const inLine = (text: string): string => text.replace(/\s+/g, ' ').trim();
/**
 * Line breaks survive, so "a\n\nb" keeps its blank line, while runs of other whitespace shrink to
 * one space.
 */
const inLines = (text: string): string => text.replace(/[^\S\n]+/g, ' ').trim();

interface Line extends ContactEntry {
  kind: Kind;
  place: Place;
}
/** Markers of elements that contain lines, but aren't lines themselves. */
const sections: readonly (string | undefined)[] = ['contact', 'contact-info-section'];

/** One for each value; several may stand in one place. What has an unknown marker is left alone. */
function linesIn(places: readonly Place[]): Line[] {
  // Values in the same place share its label, so the text is gathered once for each place.
  const labels = new Map<Place, string>();
  return places.flatMap((value) => {
    if (value.marker !== 'value') return [];
    // Climbs from the value past unmarked wrappers, such as a `<p>`, to the nearest element with a
    // marker.
    let marked = value.above;
    while (marked && !marked.marker) marked = marked.above;
    const marker = marked?.marker;
    // When the nearest marker is only a section's, the line itself has none. That is how websites
    // look, so the value's direct parent is taken as the line.
    const isUnmarked = sections.includes(marker);
    const place = isUnmarked ? value.above : marked;
    const kind = kinds.find((one) => one.marker === (isUnmarked ? undefined : marker));
    // An unknown marker such as "pager" has no kind. A value with no marked element above it would
    // match the website kind, whose marker is undefined too, but it has no place and is dropped
    // here.
    if (!kind || !place) return [];
    // For social lines the type comes from the marker, in the spelling of `socialNetworks`,
    // whatever label the card shows.
    const network = socialNetworks.find((name) => name.toLowerCase() === marker);
    const label = labels.get(place) ?? inLine(rawText([place.node], true));
    labels.set(place, label);
    return [{ kind, place: wholeLine(place), type: network ?? label, value: inLine(rawText([value.node])) }];
  });
}
/** The line together with the elements that contain nothing else. */
function wholeLine(place: Place): Place {
  let whole = place;
  // Two levels are as many as `writeLine` puts around a line. Text and comments count as children
  // too, so a wrapper that holds anything else stays.
  for (let i = 0; i < 2 && whole.above && whole.parent.children.length === 1; i++) whole = whole.above;
  return whole;
}

/**
 * The nameless root gives the outermost nodes a parent like all the others, so they can be
 * replaced in the same way. Only its children are ever written out.
 */
const parse = (markup: string): QdmlElement => ({
  kind: 'element',
  name: '',
  attributes: '',
  children: parseQdml(markup).children,
  start: 0,
  end: 0,
});
/**
 * The first match wins. The cast holds because `markerOf` gives markers to elements alone.
 */
const findMarked = (places: readonly Place[], marker: string) =>
  places.find((place) => place.marker === marker)?.node as QdmlElement | undefined;

function contactIn(places: readonly Place[]): Contact {
  const lines = linesIn(places);
  const group = (name: ContactGroupName): ContactEntry[] =>
    lines.flatMap(({ kind, type, value }) => (kind.group === name && value ? [{ type, value }] : []));
  const text = (name: TextName) => {
    // A part that the card lacks reads the same as an empty one.
    const content = rawText(findMarked(places, texts[name].marker)?.children ?? []);
    return name === 'notes' ? inLines(content) : inLine(content);
  };
  return {
    fullName: text('fullName'),
    title: text('title'),
    organization: text('organization'),
    phone: group('phone'),
    email: group('email'),
    website: group('website'),
    address: group('address'),
    social: group('social'),
    notes: text('notes'),
  };
}
export const readContact = (card: string): Contact => contactIn(placesIn(parse(card)));
export const photoIn = (card: string): string | undefined => {
  const photo = findMarked(placesIn(parse(card)), 'profile-image');
  const media =
    photo && placesIn(photo).find(({ node }) => node.kind === 'element' && node.name === 'qd-media');
  return media && getAttribute((media.node as QdmlElement).attributes, 'hash');
};

// Writing

const wide = 'float: left; clear: left; min-width: 400px;overflow:hidden; _overflow:visible; zoom:1;';
const row =
  'margin: 0;padding: 0;text-align: left;overflow:hidden; _overflow:visible; zoom:1;margin-bottom:6px;';
/**
 * The style goes in as it is and must not contain a double quote.
 */
const block = (style: string, content: string) => `<div style="${style}">${content}</div>`;
function writeLine(kind: Kind, { type, value }: ContactEntry): string {
  const { style, isInline, hasRow, isPlain, write } = kind;
  const tag = isInline ? 'span' : 'div';
  // An empty type leaves out the `<b>` altogether and so reads back as empty.
  const name = type && `<b>${escapeText(type)}</b> `;
  const look = isPlain ? 'x-quilldex:value;' : 'x-quilldex:value; color: #6f6f6f;';
  const field = block(style, `${name}<${tag} style="${look}">${write(value)}</${tag}>`);
  // `wholeLine` climbs exactly these wrappers. With one more here, replacing a line would leave
  // its outer shell behind.
  return block(wide, hasRow ? block(row, field) : field);
}

/** Replaces the contents of the part with this marker. If the card has no such part, it is added at the end. */
function fill(places: readonly Place[], marker: string, content: string): void {
  const part = findMarked(places, marker);
  // Only the content is exchanged, so the element keeps its own tag and style.
  if (part) part.children = parse(content).children;
  else cardOf(places).children.push(...parse(`<div style="x-quilldex:${marker};">${content}</div>`).children);
}
/**
 * Requires that the markup begins with the card's own element, with no text or comment before it.
 */
const cardOf = (places: readonly Place[]) => places[0]!.node as QdmlElement;

/** Lines that haven't changed keep their markup. */
function replaceLines(places: readonly Place[], kind: Kind, entries: readonly ContactEntry[]): void {
  const old = linesIn(places).filter((line) => line.kind === kind);
  // Only a place with a single value can be kept. Where two addresses share one element, keeping
  // it for one would bring back the other.
  const unused = old.filter(({ place }) => old.filter((line) => line.place === place).length === 1);
  const content = entries.flatMap((entry) => {
    // Taking the match out of `unused` means that each old line serves once; a duplicate entry
    // gets new markup.
    const at = unused.findIndex(({ type, value }) => type === entry.type && value === entry.value);
    return at < 0 ? parse(writeLine(kind, entry)).children : unused.splice(at, 1)[0]!.place.node;
  });
  const mark = placeholder(kind.place);
  if (!content.length) content.push(...parse(mark).children);

  const empty = places.find(({ node }) => node.kind === 'comment' && node.raw === mark);
  // The old lines give way if there are any, otherwise the placeholder does. With neither, the new
  // lines go to the end of the card.
  const replaced = old.length ? old.map(({ place }) => place) : empty ? [empty] : [];
  const { children } = replaced[0]?.parent ?? cardOf(places);
  const at = replaced[0] ? children.indexOf(replaced[0].node) : children.length;
  // The set matters when several values share one place. Removing that node a second time would
  // find index -1, and `splice(-1, 1)` would delete the parent's last child.
  for (const { parent, node } of new Set(replaced)) parent.children.splice(parent.children.indexOf(node), 1);
  // Everything goes in where the first old line stood, even if others stood elsewhere. Removing
  // them didn't shift `at`, as they came later in the document.
  children.splice(at, 0, ...content);
}

/**
 * Three kinds share the social group, so its entries are told apart by type: "Linkedin" belongs to
 * the marker "linkedin". Blank values count as deleted.
 */
const entriesOf = (contact: Contact, { group, marker }: Kind): ContactEntry[] =>
  contact[group]
    .map(({ type, value }) => ({ type, value: value.trim() }))
    .filter(({ type, value }) => value && (group !== 'social' || type.toLowerCase() === marker));

/** The card with what the contact says now. */
export function writeContact(card: string, contact: Contact, photo?: Photo): string {
  const root = parse(card);
  const places = placesIn(root);
  // Has to be read before the first `fill`, which changes the same tree.
  const before = contactIn(places);
  let hasChanged = false;
  for (const [name, { marker, empty }] of Object.entries(texts) as [TextName, (typeof texts)[TextName]][]) {
    const text = contact[name].trim();
    if (text === before[name]) continue;
    hasChanged = true;
    // Split first and escaped line by line, so that the `<br/>` between the lines remains markup.
    fill(places, marker, text ? text.split('\n').map(escapeText).join('<br/>') : empty);
    // They hold the old name, out of sight.
    if (name === 'fullName')
      for (const part of ['family-name', 'given-name']) if (findMarked(places, part)) fill(places, part, '');
  }
  for (const kind of kinds) {
    const entries = entriesOf(contact, kind);
    // The order of entries counts, so merely swapping two phone numbers rewrites that group.
    if (JSON.stringify(entries) === JSON.stringify(entriesOf(before, kind))) continue;
    hasChanged = true;
    replaceLines(places, kind, entries);
  }
  // The photo isn't compared with the one on the card, so passing a hash always counts as a
  // change.
  if (photo?.hash) {
    hasChanged = true;
    const { hash, mime = 'image/jpeg' } = photo;
    const style =
      'width:80px;height:80px;-webkit-border-radius:3px;-moz-border-radius:3px;border-radius: 3px;' +
      'box-shadow:0 1px 3px rgba(0,0,0,.6);margin-left:10px;';
    fill(
      places,
      'profile-image',
      `<qd-media style="${style}" hash="${hash}" type="${escapeAttribute(mime)}"/>`,
    );
  }
  // Unchanged cards come back as the very same text without passing through the serializer.
  // `changeContact` relies on this to recognize a card.
  return hasChanged ? serializeQdml(root.children) : card;
}

/**
 * Changes the card in a note that isn't open: the one that says the same as `known`. If there is none, the note gets a new
 * card.
 */
export function changeContact(qdml: string, contact: Contact, known?: Contact, photo?: Photo): string {
  // A card within another one is part of its markup.
  let cardEnd = 0;
  // Since nodes come in document order, `cardEnd` is enough to skip whatever lies inside a card
  // already found.
  const cards = placesIn(parse(qdml)).flatMap(({ node, marker }) => {
    if (node.start < cardEnd || marker !== 'contact') return [];
    cardEnd = node.end;
    return [node];
  });
  const sourceOf = ({ start, end }: QdmlNode) => qdml.slice(start, end);
  // A card says the same as a contact if writing the contact into it changes nothing. This way
  // spacing and foreign markup don't get in the way of a match.
  const findCard = (said: Contact) =>
    cards.find((one) => writeContact(sourceOf(one), said) === sourceOf(one));
  // An earlier run of the app may already have changed the card.
  const card = findCard(contact) ?? (known && findCard(known));
  if (!card) return addAtEnd(qdml, writeContact(emptyCard, contact, photo));
  // Cuts by source positions, so the note around the card keeps its bytes.
  return qdml.slice(0, card.start) + writeContact(sourceOf(card), contact, photo) + qdml.slice(card.end);
}

const field = (marker: string, look: string, content: string) =>
  `<span><span style="x-quilldex:${marker};-quilldex-editable:field;font-family:Helvetica;${look}">${content}</span></span>`;
const nameLook = 'display:block;margin-bottom:2px;color:#5f5f5f;font-size:18px;line-height:24px;';
/**
 * Starts directly with the contact element, as `cardOf` needs. The placeholders for the lines are
 * made from `kinds`, so they stand in the order of the card and a new kind gets its place without
 * a change here.
 */
export const emptyCard = [
  '<div style="x-quilldex:contact"><!-- begin div 1 --><div style="height: 100%;">',
  '<div style="x-quilldex:contact-info-section"><!-- begin div 2 --><div><!-- begin div 4 -->',
  '<div style="width:330px;float:left;margin:20px 35px 20px 10px;">',
  '<!-- begin div 8 - PHOTO --><div style="float:left;x-quilldex:profile-image;-quilldex-editable:profile-image;">',
  '<div style="display:block;width:130px;height:130px;">&nbsp;</div></div><!-- end div 8 -->',
  '<!-- begin div 9 - JOB TITLE/COMPANY --><div style="width:150px;float:left;padding-left:25px;">',
  '<p style="display:none;margin:0;padding:0; "><span style="x-quilldex:family-name;margin:0;padding:0;"></span>',
  '<span style="x-quilldex:given-name;margin:0;padding:0;"></span></p>',
  '<p style="color:black;font-family:Helvetica;font-size:14px;line-height:20px;margin:0;padding:0;">',
  field('display-as', nameLook, texts.fullName.empty),
  field('contact-title', nameLook, texts.title.empty),
  field('contact-org', 'color:#6f6f6f;font-size:16px;line-height:22px;', texts.organization.empty),
  placeholder('contact-url'),
  '</p></div><!-- end div 9 --></div><!-- end div 4 --><!-- begin div 5 -->',
  '<div style="float:left;margin:20px 0 0 15px;padding-bottom:18px;font-size:15px;line-height:26px;min-width:400px;">',
  ...kinds.map(({ place }) => placeholder(place)),
  '</div><!-- end div 5 --><div style="clear: both;"></div></div>',
  '<hr style="width:100%;border:0 solid black;border-bottom:1px solid #e9e9e9;"/>',
  '</div><div style="x-quilldex:note-body;-quilldex-editable:textarea;margin-top:20px;margin-bottom:20px;">',
  texts.notes.empty,
  `</div><div>${placeholder('attachments')}</div></div></div>`,
].join('');
