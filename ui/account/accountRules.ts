import { QDRS_USER_PASSWORD_LEN_MAX, QDRS_USER_PASSWORD_LEN_MIN } from '../../protocol/service/limits';
import type { TextKey } from '../i18n';

/** What the service takes as the address and the password of a new account. */
const ADDRESS =
  /^[\w!#$%&'*+\-=?^`{|}~]+(?:\.[\w!#$%&'*+\-=?^`{|}~]+)*@(?:[A-Za-z0-9-]*[A-Za-z0-9]\.)+[A-Za-z]{2,}$/;
const PASSWORD = /^[A-Za-z0-9!#$%&'()*+,\-./:;<=>?@[\]^_{|}~`\\]*$/;

/** The texts for the first rule that is broken, or null. */
export function brokenRule(
  email: string,
  password: string,
): { title: TextKey<'Login'>; message: TextKey<'Login'> } | null {
  const broken = (title: TextKey<'Login'>, message: TextKey<'Login'>) => ({ title, message });
  if (!ADDRESS.test(email.trim()))
    return broken('errorTitleMustEnterValidEmail', 'errorMessageMustEnterValidEmail');
  if (password.length < QDRS_USER_PASSWORD_LEN_MIN)
    return broken('errorTitleMinPasswordLength', 'errorMessageMinPasswordLength');
  if (password.length > QDRS_USER_PASSWORD_LEN_MAX)
    return broken('errorTitleMaxPasswordLength', 'errorMessageMaxPasswordLength');
  if (!PASSWORD.test(password))
    return broken('errorTitleMustEnterValidPassword', 'errorMessageMustEnterValidPassword');
  return null;
}
