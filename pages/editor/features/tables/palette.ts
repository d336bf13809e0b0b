export const cellColors = [
  '#ffffff', '#f2f2f2', '#d9d9d9', '#fde2e1', '#fdebd3', '#fff3c4',
  '#dcf3e4', '#d5f0f2', '#dbeefa', '#e0e4fa', '#ebe2fb', '#fbe0ec',
]; // biome-ignore format: a palette
