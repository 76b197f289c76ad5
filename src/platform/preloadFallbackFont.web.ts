/**
 * Makes the browser find a fallback font for letters that the page's font lacks, while the page is idle. Otherwise
 * the page would stop for several frames when these letters first appear.
 */
export const preloadFallbackFont = (text: string, font: string): void =>
  void globalThis.requestIdleCallback?.(() => {
    const canvas = document.createElement('canvas').getContext('2d');
    if (!canvas) return;
    canvas.font = `14px ${font}`;
    canvas.measureText(text);
  });
