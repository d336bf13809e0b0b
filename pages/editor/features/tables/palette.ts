/** Twelve pale colours, followed by stronger ones in the same hues. */
export const cellColors = [
  '#ffffff', '#f2f2f2', '#d9d9d9', '#fde2e1', '#fdebd3', '#fff3c4',
  '#dcf3e4', '#d5f0f2', '#dbeefa', '#e0e4fa', '#ebe2fb', '#fbe0ec',
  '#bfbfbf', '#a6a6a6', '#8c8c8c', '#f5b5b3', '#f8cf9f', '#f7df84',
  '#a5dfba', '#98dbdf', '#a6d4f2', '#b3bdf3', '#cdb8f5', '#f3b3cd',
]; // biome-ignore format: a palette
