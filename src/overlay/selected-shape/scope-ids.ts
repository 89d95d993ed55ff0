let count = 0;

/** Gives a picture ids of its own, since those in a document may be the same as the page's, or another picture's. */
export function scopeIds(picture: SVGSVGElement): void {
  count += 1;
  const scope = `picture-${count}-`;
  for (const element of [picture, ...picture.querySelectorAll('*')])
    for (const attribute of element.attributes) {
      const { localName, value } = attribute;
      if (localName === 'id') attribute.value = scope + value;
      else if (localName === 'href') attribute.value = value.replace(/^#/, `#${scope}`);
      else if (value.includes('#')) {
        const scoped = value.replace(/(url\(\s*["']?#)/gi, `$1${scope}`);
        // The policy of the page lets no text become a style, except here.
        if (localName === 'style') (element as SVGElement).style.cssText = scoped;
        else attribute.value = scoped;
      }
    }
}
