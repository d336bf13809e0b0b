/** Browsers have no animation thread of their own for it; asking for one only logs a warning. */
export const useNativeDriver = false;
