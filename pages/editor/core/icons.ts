/**
 * Keeps line drawings by name and turns one of them into an SVG element. Each entry is a single
 * path, even where a picture has several separate strokes, and its coordinates are meant for the
 * 24 by 24 view box set below. The names that callers may ask for follow from the keys.
 */
const paths = {
  notebook:
    'M6 2h12a2 2 0 0 1 2 2v16a2 2 0 0 1-2 2H6a2 2 0 0 1-2-2V4a2 2 0 0 1 2-2zM2 6h4M2 10h4M2 14h4M2 18h4M9.5 8h5M9.5 12H16M9.5 16H14',
  space:
    'M21 8a2 2 0 0 0-1-1.73l-7-4a2 2 0 0 0-2 0l-7 4A2 2 0 0 0 3 8v8a2 2 0 0 0 1 1.73l7 4a2 2 0 0 0 2 0l7-4A2 2 0 0 0 21 16ZM3.3 7l8.7 5 8.7-5M12 22V12',
  trash:
    'M3 6h18M8 6V4a2 2 0 0 1 2-2h4a2 2 0 0 1 2 2v2M19 6v14a2 2 0 0 1-2 2H7a2 2 0 0 1-2-2V6M10 11v6M14 11v6',
  bell: 'M6 16V11a6 6 0 0 1 12 0v5l1.5 2h-15zM10 21h4',
  calendar: 'M5 5.500h14V20H5zM5 10h14M8.500 3v4M15.500 3v4',
  flag: 'M6 21V4h12l-2.500 4L18 12H6',
  alarm:
    'M4 13a8 8 0 1 0 16 0 8 8 0 1 0-16 0M12 9v4l2 2M5 3L2 6M22 6l-3-3M6.4 18.700L4 21M17.600 18.700L20 21',
  link: 'M10 14a4 4 0 0 0 6 .500l3-3a4 4 0 0 0-5.7-5.7l-1.5 1.500M14 10a4 4 0 0 0-6-.500l-3 3a4 4 0 0 0 5.7 5.7l1.5-1.5',
  globe: 'M3 12a9 9 0 1 0 18 0 9 9 0 1 0-18 0M3 12h18M12 3a13 13 0 0 0 0 18M12 3a13 13 0 0 1 0 18',
  drive:
    'M3 13v4.500A1.500 1.500 0 0 0 4.500 19h15a1.500 1.500 0 0 0 1.500-1.500V13l-3.500-7h-11zM3 13h18M7 16h.01M10.500 16h.01',
  file: 'M7 3h7l5 5v12a1 1 0 0 1-1 1H7a1 1 0 0 1-1-1V4a1 1 0 0 1 1-1zM14 3v5h5M9.500 12.500h2M9.500 16h5',
  image: 'M4 5h16v14H4zM4 16l4.5-4.5 4 4L16 12l4 4M9 9h.01',
  audio: 'M8 5.500v13l10.500-6.500z',
  microphone: 'M12 3a3 3 0 0 0-3 3v5a3 3 0 0 0 6 0V6a3 3 0 0 0-3-3zM5.5 11a6.5 6.5 0 0 0 13 0M12 17.500V21',
  video: 'M4 6h11v12H4zM15 10.500l5-3v9l-5-3z',
  offline:
    'M3 3l18 18M6 6.2A7 7 0 0 0 9 19h8.500a4.5 4.5 0 0 0 1.200-.200M21 16.800A4.5 4.5 0 0 0 17.500 10h-1.800A7 7 0 0 0 10 5.100',
  failed: 'M12 3a9 9 0 1 0 0 18 9 9 0 0 0 0-18zM9 9l6 6M15 9l-6 6',
  lock: 'M6 11h12v9H6zM8.5 11V8a3.5 3.5 0 0 1 7 0v3',
  template: 'M4 4h16v5H4zM4 13h7v7H4zM15 13h5v7h-5z',
} as const;

export type IconName = keyof typeof paths;

/**
 * Both elements must be created in this namespace, or the browser would make unknown HTML elements
 * of them and draw nothing.
 */
const svg = 'http://www.w3.org/2000/svg';

/**
 * Builds a new element at each call, since a node can stand in only one place of the page.
 */
export function icon(name: IconName): SVGElement {
  const element = document.createElementNS(svg, 'svg');
  element.setAttribute('viewBox', '0 0 24 24');
  element.setAttribute('class', 'icon');
  // Screen readers skip the picture, so a control that shows nothing else needs a name of its own.
  element.setAttribute('aria-hidden', 'true');
  const path = document.createElementNS(svg, 'path');
  path.setAttribute('d', paths[name]);
  element.append(path);
  return element;
}
