import { sandboxPages } from '../src/platform/ScriptSandbox.web';

/** Runs the scripts that draw labels in a page of the demo back office, because tests have no browser. */
export function mockSandboxPages(): void {
  jest.spyOn(sandboxPages, 'open').mockImplementation((hear) => {
    const run = office.openPage(hear);
    setTimeout(() => hear('open'));
    return {
      run: (script) => {
        // A real page also continues after a script has failed.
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
