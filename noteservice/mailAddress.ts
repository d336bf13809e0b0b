import { QDRS_EMAIL_LEN_MAX, QDRS_EMAIL_REGEX } from '../protocol/service/limits';

const form = new RegExp(QDRS_EMAIL_REGEX, 'u');
/** An address that people type. Its length comes first: the pattern takes long for a long text. */
export const isEmail = (text: string): boolean => text.length <= QDRS_EMAIL_LEN_MAX && form.test(text);
