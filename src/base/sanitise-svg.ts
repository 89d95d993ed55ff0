import { countExpandedElements } from './expanded-svg';

const svgNamespace = 'http://www.w3.org/2000/svg';

/**
 * What draws, and nothing else: no scripts, no foreign content, no animations, which could set a link later, and no
 * style elements, which would hold for the whole page. Nor filters: a single one can keep a browser busy for minutes.
 */
const drawingElements = new Set(
  [
    'svg g a defs symbol use switch title desc path rect circle ellipse line polyline polygon image',
    'text tspan textPath linearGradient radialGradient stop pattern clipPath mask marker',
  ]
    .join(' ')
    .split(' '),
);

/** Only pictures made of pixels: a drawing inside a drawing would escape the limit below. */
const pixelData = /^data:image\/(?:avif|bmp|gif|jpeg|jpg|png|webp)[;,]/i;

/** The shadow of a text is a filter, too. */
const filterProperties = ['filter', 'backdrop-filter', 'text-shadow'];

/** It may come to millions of dashes. Only a path tells how many those are. */
const dashProperty = 'stroke-dasharray';
/** With these, it would draw more of them than it tells. */
const lengtheningProperties = ['d', 'vector-effect'];

/** Each dragged shape has such a picture, and a browser draws it anew at each step. */
const mostElements = 100_000;

/** The ways in which a style value can load something. A backslash could hide one of them. */
const loadingValue = /\\|\b(?:src|image|image-set|cross-fade)\(|url\((?!\s*["']?#)/i;

/**
 * Reads SVG that comes from a document, so that it can stand in the page: it can neither run nor load anything any
 * more. Gives nothing for a text that is not whole, and for one that would keep the browser busy.
 */
export function sanitiseSvg(text: string): SVGSVGElement | undefined {
  const parsed = new DOMParser().parseFromString(text, 'image/svg+xml');
  const root = parsed.documentElement;
  // Chromium puts its report beside the half that it could read.
  if (!(root instanceof SVGSVGElement) || parsed.querySelector('parsererror')) return undefined;
  for (const element of [root, ...root.querySelectorAll('*')])
    if (element.namespaceURI === svgNamespace && drawingElements.has(element.localName))
      sanitiseAttributes(element);
    else element.remove();
  return countExpandedElements(root) > mostElements ? undefined : root;
}

function sanitiseAttributes(element: Element): void {
  for (const attribute of [...element.attributes])
    if (!isHarmless(element, attribute)) element.removeAttributeNode(attribute);
  // The policy of the page refuses styles in markup, and lets scripts set them.
  const text = element.getAttribute('style');
  if (!text) return;
  const { style } = element as SVGElement;
  style.cssText = text;
  for (const property of [...filterProperties, ...lengtheningProperties]) style.removeProperty(property);
  if (!(element instanceof SVGPathElement)) style.removeProperty(dashProperty);
}

function isHarmless(element: Element, { localName, value }: Attr): boolean {
  if (localName === 'href') return isInside(element, value);
  // The classes of a document mean nothing here, and the page's own would change the picture.
  if (localName === 'class' || localName === 'vector-effect' || filterProperties.includes(localName))
    return false;
  if (localName === dashProperty) return element instanceof SVGPathElement;
  return !localName.toLowerCase().startsWith('on') && !loadingValue.test(value);
}

/** A link within the picture, or a picture that brings its own data. */
function isInside(element: Element, address: string): boolean {
  if (address.startsWith('#')) return true;
  return element.localName === 'image' && pixelData.test(address);
}
