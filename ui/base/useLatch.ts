import { useState } from 'react';

/** Once true, a condition stays true. */
export function useLatch(condition: boolean): boolean {
  const [isSet, setIsSet] = useState(condition);
  if (condition && !isSet) setIsSet(true);
  return isSet || condition;
}
