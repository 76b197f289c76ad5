/** Letters that a page's own font lacks are looked for when they first appear, which takes several frames: better now, while nobody waits. */
export const findLetters = (text: string, font: string): void =>
  void globalThis.requestIdleCallback?.(() => {
    const canvas = document.createElement('canvas').getContext('2d');
    if (!canvas) return;
    canvas.font = `14px ${font}`;
    canvas.measureText(text);
  });
