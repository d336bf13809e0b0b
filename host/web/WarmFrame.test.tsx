/*
 * Renders the page in a column 90 high, less than the 150 a browser gives a frame by default, and
 * expects it to shrink to that.
 */
import { expect, test } from 'vitest';
import { render } from 'vitest-browser-react';
import { WarmFrame } from './WarmFrame';

test('a page has no more room than there is between the bars above and below it', async () => {
  const { getByTitle } = await render(
    <div style={{ height: 90, display: 'flex', flexDirection: 'column' }}>
      <WarmFrame html="<p>Words</p>" title="Plan" onPort={() => {}} />
    </div>,
  );
  expect(getByTitle('Plan').element().clientHeight).toBe(90);
});
