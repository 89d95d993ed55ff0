// Plays a slideshow that the editor has read, and ends it on Escape. Keys that are pressed in a frame reach nobody but
// the document in it, so the slides become this one. They bring scripts of others: only a sandbox without an origin will do.
if (self.origin === 'null') {
  addEventListener(
    'keydown',
    ({ key }) => key === 'Escape' && parent.postMessage('slideshow-end', '*'),
    true,
  );
  addEventListener('message', function play({ data, source }) {
    if (source !== parent) return;
    removeEventListener('message', play);
    if (data.policy) {
      const policy = document.createElement('meta');
      policy.httpEquiv = 'Content-Security-Policy';
      policy.content = data.policy;
      document.head.append(policy);
    }
    const parsed = new DOMParser().parseFromString(data.file, 'image/svg+xml');
    const slides = document.importNode(parsed.documentElement, true);
    // A swipe is for the slides. Browsers would make a step back of it, and the show would be over.
    slides.style.touchAction = 'none';
    document.documentElement.replaceWith(slides);
    // Scripts run only in the document that they were made for.
    for (const parsedScript of slides.querySelectorAll('script')) {
      const script = document.createElementNS(parsedScript.namespaceURI, 'script');
      for (const { name, value } of parsedScript.attributes) script.setAttribute(name, value);
      script.textContent = parsedScript.textContent;
      parsedScript.replaceWith(script);
    }
    for (const target of [slides, window]) target.dispatchEvent(new Event('load'));
    parent.postMessage('slideshow-start', '*');
  });
}
