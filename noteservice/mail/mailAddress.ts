import { QDRS_EMAIL_LEN_MAX, QDRS_EMAIL_REGEX } from '../../protocol/service/limits';

const form = new RegExp(QDRS_EMAIL_REGEX, 'u');
/** Checks an address that somebody has typed. Its length comes first, since the pattern is slow for a long text. */
export const isEmail = (text: string): boolean => text.length <= QDRS_EMAIL_LEN_MAX && form.test(text);
