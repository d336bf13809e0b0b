/** A profile's id consists of the form in which the service names the person, and the id of that form. */
export const convertProfileGuidFromService = (source: string, id: number | string): string =>
  `Profile:${source}:${id}`;
export const convertProfileGuidToService = (id: string): string => id.slice('Profile:USR:'.length);

export const convertIdentityGuidFromService = (id: number | string): string => `Identity:${id}`;
export const convertIdentityGuidToService = (text: string): number => Number(text.slice('Identity:'.length));
