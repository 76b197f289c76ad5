/**
 * Browsers press at the click, whichever view has answered the touch before it. So the second click of a double one
 * goes nowhere when its touch was meant for what lay there before.
 */
export function holdBackClicks(isStray: () => boolean): void {
  globalThis.document?.addEventListener(
    'click',
    (click) => {
      if (click.detail < 2 || !isStray()) return;
      click.stopPropagation();
      click.preventDefault();
    },
    true,
  );
}
