export { getQDBoardPlugin } from './plugin';
