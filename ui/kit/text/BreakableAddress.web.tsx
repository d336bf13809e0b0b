import { Fragment } from 'react';

const partsOfMail = /(?<=@)/;
const partsOfPage = /(?<=[/.?&=])(?!\/)/;

/**
 * An address that is too long for its line goes on in the next one behind the "@", that of a page behind a part of it. It
 * is copied as it is.
 */
export const BreakableAddress = ({ children }: { children: string }) =>
  children.split(children.includes('://') ? partsOfPage : partsOfMail).map((part, i) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the parts have no other name
    <Fragment key={i}>
      {i > 0 && <wbr />}
      {part}
    </Fragment>
  ));
