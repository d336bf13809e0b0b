/** Names the markup; it is never fetched. */
const dtd = 'https://xml.quilldex.com/pub/qdml2.dtd';

export const QDML_DOCTYPE = `<!DOCTYPE qd-note SYSTEM "${dtd}">` as const;
export const SNARFER_NOTE_HEAD = `<?xml version="1.0" encoding="UTF-8"?>${QDML_DOCTYPE}<qd-note>` as const;
export const SNARFER_NOTE_TAIL = '</qd-note>';

/** The text of an empty note. */
export const DEFAULT_NOTE_CONTENT = `${SNARFER_NOTE_HEAD}${SNARFER_NOTE_TAIL}` as const;

const breakLines = (text: string) => text.replace(/\r\n|\r|\n/g, '<br />');

// The text is escaped already. An address may contain "&amp;", but ends before any other entity.
const address =
  /(?:https?:\/\/)?(?:www\.)?[-:%._+~#=@a-z0-9]{1,256}\.[a-z0-9()]{1,24}\b(?:&amp;|&(?!#?\w+;)|[-()@:%_+.~#?/=a-z0-9])*/gi;

/**
 * Builds notes from texts. The texts go into the markup as they are: text that may hold "<", "&" or quotes is to be
 * escaped first, with `escapeText` or, for an address, `escapeAttribute`.
 */
export const QDMLUtil = {
  emptyQdml: () => DEFAULT_NOTE_CONTENT,
  wrapValidQdml: (markup: string) => SNARFER_NOTE_HEAD + markup + SNARFER_NOTE_TAIL,
  plainTextQdml: (text: string) => QDMLUtil.wrapValidQdml(`<div>${text}</div>`),
  plainTextQdmlWithLines: (text: string) => QDMLUtil.plainTextQdml(breakLines(text)),
  plainTextQdmlWithUrl: (text: string) => QDMLUtil.plainTextQdml(QDMLUtil.textContentWithURL(text)),
  qdmlMediaTag: (hash: string, mime: string) => `<qd-media hash="${hash}" type="${mime}" ></qd-media>`,
  textContentWithURL: (text: string) => breakLines(text.replace(address, (url) => QDMLUtil.qdmlATag(url))),
  qdmlATag: (url: string, text?: string) =>
    `<a href="${/^http/i.test(url) ? url : `http://${url}`}">${text ?? url}</a>`,
};
