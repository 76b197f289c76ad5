import { useEffect, useEffectEvent } from 'react';
import type { ScriptSandboxProps } from './ScriptSandbox';
import { SCRIPT_SANDBOX_PAGE } from './scriptSandboxPage';

type Box = { run: (script: string) => void; close: () => void };

/**
 * Opens the page for scripts. `hear` is called with each message of the page. The first message is "open", and means
 * that the page is ready. Tests have no such pages and replace this function.
 */
export const sandboxPages = {
  open(hear: (text: string) => void): Box | null {
    if (typeof document === 'undefined') return null;
    const frame = document.createElement('iframe');
    frame.setAttribute('sandbox', 'allow-scripts');
    frame.ariaHidden = 'true';
    frame.tabIndex = -1;
    frame.srcdoc = SCRIPT_SANDBOX_PAGE;
    frame.style.cssText = 'position:fixed;width:1px;height:1px;border:0;opacity:0;pointer-events:none';
    const listen = ({ source, data }: MessageEvent): void => {
      if (source === frame.contentWindow) hear(data as string);
    };
    window.addEventListener('message', listen);
    document.body.append(frame);
    return {
      run: (script) => frame.contentWindow?.postMessage(script, '*'),
      close() {
        window.removeEventListener('message', listen);
        frame.remove();
      },
    };
  },
};

export function ScriptSandbox({ onOpen, onMessage }: ScriptSandboxProps) {
  const hear = useEffectEvent((text: string, run: Box['run']) =>
    text === 'open' ? onOpen(run) : onMessage(text),
  );
  useEffect(() => {
    const box = sandboxPages.open((text) => hear(text, (script) => box?.run(script)));
    return () => box?.close();
  }, []);
  return null;
}
