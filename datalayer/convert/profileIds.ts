/** A person is known by the form in which the service names them, and that form's id. */
export const convertProfileGuidFromService = (source: string, id: number | string): string =>
  `Profile:${source}:${id}`;
export const convertProfileGuidToService = (id: string): string => id.slice('Profile:USR:'.length);

export const convertIdentityGuidFromService = (id: number | string): string => `Identity:${id}`;
export const convertIdentityGuidToService = (text: string): number => Number(text.slice('Identity:'.length));
