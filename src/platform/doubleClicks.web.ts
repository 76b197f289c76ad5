/**
 * Browsers press at the click, whichever view has answered the touch before it. So a finger's click, and the second one
 * of a mouse's double click, goes nowhere when its touch was meant for what lay there before.
 */
export function holdBackClicks(isStray: () => boolean): void {
  globalThis.document?.addEventListener(
    'click',
    (click) => {
      const isFinger = (click as PointerEvent).pointerType === 'touch';
      if ((!isFinger && click.detail < 2) || !isStray()) return;
      click.stopPropagation();
      click.preventDefault();
    },
    true,
  );
}
