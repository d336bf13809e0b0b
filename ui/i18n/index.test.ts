import { expect, test } from 'vitest';
import { I18NTable, translate } from '.';

test('x', () => {
  expect(translate(I18NTable.Pinlock, 'pinlockIncorrect', { N: 1 })).toBe(
    'Passcode incorrect. 1 attempt left.',
  );
  expect(translate(I18NTable.Alert, 'Error')).toBe('Error');
});
