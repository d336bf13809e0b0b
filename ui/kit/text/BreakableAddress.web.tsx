import { Fragment } from 'react';

const partsOfMail = /(?=@)|(?<=@.*)(?=\.)/;
const partsOfPage = /(?<=[/.?&=])(?!\/)/;

/**
 * An address that is too long for its line breaks before the "@" or a dot after it, or that of a page after one of its
 * parts. Copying it gives the address unchanged.
 */
export const BreakableAddress = ({ children }: { children: string }) =>
  children.split(children.includes('://') ? partsOfPage : partsOfMail).map((part, i) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the parts have no other name
    <Fragment key={i}>
      {i > 0 && <wbr />}
      {part}
    </Fragment>
  ));
