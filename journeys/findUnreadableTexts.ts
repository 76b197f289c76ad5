/**
 * Runs in the page, and lists what cannot be read in full on the screen: texts that leave the screen or are cut off
 * by a box, words and amounts that are broken over two lines, and amounts that end in "…".
 */
export function findUnreadableTexts(): string[] {
  const lost: string[] = [];
  // Make everything touchable. Otherwise `elementsFromPoint` misses texts that leave taps to the card around them.
  const touchable = document.createElement('style');
  touchable.textContent = '* { pointer-events: auto !important }';
  document.head.append(touchable);

  /** Whether an element is visible at this point, and not covered by a sheet or another page. */
  const isInFront = (own: Element, x: number, y: number): boolean => {
    for (const one of document.elementsFromPoint(x, y)) {
      if (one === own) return true;
      if (!one.contains(own) && !/transparent|, 0(\.\d+)?\)$/.test(getComputedStyle(one).backgroundColor))
        return false;
    }
    return false;
  };

  const texts = document.createTreeWalker(document.body, NodeFilter.SHOW_TEXT);
  const range = document.createRange();
  while (texts.nextNode()) {
    const node = texts.currentNode as Text;
    const text = node.data.trim();
    const own = node.parentElement!;
    const { fontFamily, fontSize } = getComputedStyle(own);
    if (
      !text ||
      /^(STYLE|SCRIPT|NOSCRIPT)$/.test(own.tagName) ||
      /feather|awesome|material/i.test(fontFamily)
    )
      continue;
    range.selectNodeContents(node);
    let box = range.getBoundingClientRect();
    const tell = (fault: string): void => void lost.push(`${fault}: ${text}`);

    let scrollsAside = false;
    let cutBy: DOMRect | undefined;
    for (let one: HTMLElement | null = own; one; one = one.parentElement) {
      const { overflowX, textOverflow } = getComputedStyle(one);
      if (overflowX === 'visible') continue;
      if (textOverflow === 'ellipsis') {
        if (/^[·\s]*₹[\d,. ]+$/.test(text) && one.scrollWidth > one.clientWidth + 1) tell('amount in part');
        box = one.getBoundingClientRect();
      } else if (/auto|scroll/.test(overflowX)) scrollsAside ||= one.scrollWidth > one.clientWidth + 1;
      else if (!scrollsAside) cutBy ??= one.getBoundingClientRect();
    }
    const x = (Math.max(box.left, 0) + Math.min(box.right, innerWidth)) / 2;
    if (box.width < 2 || !isInFront(own, x, (box.top + box.bottom) / 2)) continue;
    const isCut = !!cutBy && (box.right > cutBy.right + 2 || box.left < cutBy.left - 2);
    if (!scrollsAside && (isCut || box.right > innerWidth + 1 || box.left < -1)) tell('cut off');

    for (const { 0: word, index } of node.data.matchAll(/₹[\d,.]+|[^\s\-–—/·.,@&_+]{3,}/g)) {
      range.setStart(node, index);
      range.setEnd(node, index + word.length);
      const tops = [...range.getClientRects()].filter(({ width }) => width > 1).map(({ top }) => top);
      if (Math.max(...tops) - Math.min(...tops) > parseFloat(fontSize) * 0.6) tell(`broken at ${word}`);
    }
  }
  touchable.remove();
  return [...new Set(lost)];
}
