export { getQDSearchPlugin } from './plugin';
