/** Turns searches, as people and screens write them, into queries for the index. */
import {
  foldAccentedWords,
  foldWords,
  isFileContent,
  NAME_END,
  NAME_START,
  SearchPrefix,
  type SearchTerms,
  type SearchToken,
  termsOf,
  timeRangeOf,
} from '../../../protocol/search';
import { QDCLuceneHelper as Fields } from './fields';

interface ParsedQuery {
  fullQuery: SearchTerms;
}
interface ParsedQueryWithWords {
  /** The plain words. Absent if there are none. */
  firstSearchWords?: readonly { token: string }[];
  /** Everything else. */
  filter: SearchTerms;
}
export class QueryStringParserParam {}

/** Filters that only the service can answer: what is in the trash, and who has shared what. */
const ofService = new Set<string>([SearchPrefix.IN_TRASH, SearchPrefix.SHARED_BY]);
/** Filters for things that are known about a note without its text. */
const metadata = new Set<string>(Object.values(SearchPrefix).filter((prefix) => !ofService.has(prefix)));

export const QueryStringParser = {
  parse(text: string): ParsedQuery {
    return { fullQuery: termsOf(text) };
  },
  parseWithParams(text: string, _param: QueryStringParserParam): ParsedQueryWithWords {
    const { isAny, terms } = termsOf(text);
    const isWord = ({ prefix, isExcluded }: (typeof terms)[number]) => !prefix && !isExcluded;
    const words = terms.filter(isWord);
    return {
      ...(words.length > 0 && { firstSearchWords: words.map(({ value }) => ({ token: value })) }),
      filter: { isAny, terms: terms.filter((token) => !isWord(token)) },
    };
  },
  isForServiceAlone: (text: string): boolean =>
    termsOf(text).terms.some(({ prefix }) => ofService.has(prefix)),
  isMetadataQuery(text: string): boolean {
    const { terms } = termsOf(text);
    return (
      terms.length > 0 &&
      terms.every(
        ({ prefix, value }) =>
          metadata.has(prefix) && (prefix !== SearchPrefix.CONTAINS || isFileContent(value)),
      )
    );
  },
};

/** Times are compared as text. The letter in front keeps the engine from reading them as its own dates. */
export const timeValue = (time: number): string =>
  `t${String(Math.max(0, Math.floor(time))).padStart(15, '0')}`;
const LAST_TIME = timeValue(10 ** 15 - 1);

const nameFields: Readonly<Record<string, [exact: string, words: string]>> = {
  [SearchPrefix.NOTEBOOK]: [Fields.notebookField, Fields.notebookTextAltField],
  [SearchPrefix.STACK]: [Fields.stack, Fields.stackTextAlt],
  [SearchPrefix.SPACE]: [Fields.spaceField, Fields.spaceTextAltField],
  [SearchPrefix.TAG]: [Fields.tagField, Fields.tagTextAltField],
  [SearchPrefix.AUTHOR]: [Fields.author, Fields.authorTextAlt],
};
const exactFields: Readonly<Record<string, string>> = {
  [SearchPrefix.NOTEBOOK_GUID]: Fields.notebookGuidField,
  [SearchPrefix.SPACE_GUID]: Fields.spaceGuidField,
  [SearchPrefix.TAG_GUID]: Fields.tagGuidField,
  [SearchPrefix.CREATOR]: Fields.creatorId,
  [SearchPrefix.CONTAINS]: Fields.contains,
  [SearchPrefix.RESOURCE]: Fields.resourceMime,
};
const timeFields: Readonly<Record<string, string>> = {
  [SearchPrefix.CREATED]: Fields.created,
  [SearchPrefix.UPDATED]: Fields.updated,
  [SearchPrefix.REMINDER_ORDER]: Fields.reminderOrder,
  [SearchPrefix.REMINDER_TIME]: Fields.reminderTime,
  [SearchPrefix.REMINDER_DONE_TIME]: Fields.reminderDoneTime,
};

class ServiceOnly extends Error {}

/** Builds the query for one part of a search. */
export class ESQueryStringBuilder {
  private readonly part: SearchTerms;
  private readonly dontPrintAnd: boolean;
  private readonly now: number;

  constructor(part: SearchTerms, dontPrintAnd = false, now = Date.now()) {
    this.part = part;
    this.dontPrintAnd = dontPrintAnd;
    this.now = now;
  }

  static escapeReservedChars(text: string): string {
    return text.replace(/[+\-&|!(){}[\]^"~*?:\\/\s]/g, '\\$&');
  }
  static quote(text: string): string {
    return `"${text.replace(/["\\]/g, '\\$&')}"`;
  }
  /**
   * Looks for folded words in a field, one after the other. With `isOpen`, the last one may be the beginning of a longer
   * word.
   */
  static words(field: string, folded: string, isOpen: boolean): string {
    const words = folded.trim() + (isOpen ? '*' : '');
    return `${field}:${words.includes(' ') ? `"${words}"` : words}`;
  }
  /** Looks for the beginnings of words in a name, with the accents that were typed or with none. */
  static beginnings(field: string, token: string): string {
    const folded = ESQueryStringBuilder.words(
      Fields.primaryToAltFields.get(field) ?? field,
      foldWords(token),
      true,
    );
    return Fields.primaryToAltFields.has(field)
      ? `(${ESQueryStringBuilder.words(field, foldAccentedWords(token), true)} OR ${folded})`
      : folded;
  }

  /** Null if there is nothing to look for, or if only the service can answer. */
  build(): string | null {
    const { isAny, terms } = this.part;
    if (terms.length === 0) return null;
    try {
      const clauses = terms.flatMap((token) => {
        const clause = this.clause(token);
        return clause === null ? [] : token.isExcluded ? `(*:* AND NOT ${clause})` : clause;
      });
      if (clauses.length === 0) return '*:*';
      return clauses.join(isAny ? ' OR ' : this.dontPrintAnd ? ' ' : ' AND ');
    } catch (error) {
      if (error instanceof ServiceOnly) return null;
      throw error;
    }
  }

  private clause({ prefix, value }: SearchToken): string | null {
    const isOpen = value.endsWith('*');
    const text = isOpen ? value.slice(0, -1) : value;
    const { quote, words, escapeReservedChars } = ESQueryStringBuilder;
    const name = nameFields[prefix];
    if (name) {
      if (isOpen && !text) return `${Fields.exists}:${name[0]}`;
      const folded = foldWords(text).trimEnd();
      return words(name[1], isOpen ? NAME_START + folded : `${NAME_START + folded} ${NAME_END}`, isOpen);
    }
    const exact = exactFields[prefix];
    if (exact) return isOpen ? `${exact}:${escapeReservedChars(text)}*` : `${exact}:${quote(value)}`;
    if (prefix === SearchPrefix.SOURCE) return `${Fields.source}:${escapeReservedChars(text)}*`;
    const time = timeFields[prefix];
    if (time) {
      const { from, to } = timeRangeOf(value, this.now);
      return `${time}:[${timeValue(from ?? 0)} TO ${to === null ? LAST_TIME : timeValue(to - 1)}]`;
    }
    if (prefix === SearchPrefix.TITLE || prefix === '') {
      const folded = foldWords(text);
      if (!folded.trim()) return null;
      const inTitle = words(Fields.titleAlt, folded, isOpen);
      if (prefix) return inTitle;
      // Words in the title count more, and so do whole words compared with mere beginnings.
      const clauses = [words(Fields.contentField, folded, isOpen), `${inTitle}^3`];
      if (isOpen) clauses.push(`${words(Fields.contentField, folded, false)}^3`);
      return `(${clauses.join(' OR ')})`;
    }
    throw new ServiceOnly(prefix);
  }
}
