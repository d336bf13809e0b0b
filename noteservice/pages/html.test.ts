/*
 * Puts the same hostile text into an attribute, a list and nested markup, and checks that it is
 * escaped exactly once in each place.
 */
import { expect, test } from 'vitest';
import { html } from './html';

test('whatever is put into markup is escaped, unless it is markup', () => {
  const evil = `"><script>alert('&')</script>`;
  const escaped = '&quot;&gt;&lt;script&gt;alert(&#39;&amp;&#39;)&lt;/script&gt;';
  const rows = [1, evil].map((one) => html`<li>${one}</li>`);
  const page = html`<ul title="${evil}">${rows}${null}${0}${[evil]}</ul>`;
  expect(page.text).toBe(`<ul title="${escaped}"><li>1</li><li>${escaped}</li>0${escaped}</ul>`);
});
