/** Stands in for the animated lists of react-native-web, which would bring their 60 kB to the first screen. */
export default function UnusedList(): never {
  throw new Error('Lists are drawn with the kit’s VirtualList');
}
