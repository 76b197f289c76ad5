import { scriptPages } from '../src/platform/ScriptBox.web';

/** Gives tests, which have no browser, the demo back office's own page for print packs to run in. */
export function openPackPages(): void {
  jest.spyOn(scriptPages, 'open').mockImplementation((hear) => {
    const run = office.openPage(hear);
    setTimeout(() => hear('open'));
    return {
      run: (script) => {
        // A page goes on after a script that fails.
        setTimeout(() => {
          try {
            run(script);
          } catch {}
        });
      },
      close() {},
    };
  });
}
