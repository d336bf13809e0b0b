import { Fragment } from 'react';

/** Of an e-mail address that is too long for its line, what stands behind the "@" begins the next. It is copied as it is. */
export const BreakableAddress = ({ children }: { children: string }) =>
  children.split(/(?<=@)/).map((part, i) => (
    // biome-ignore lint/suspicious/noArrayIndexKey: the parts have no other name
    <Fragment key={i}>
      {i > 0 && <wbr />}
      {part}
    </Fragment>
  ));
