import vm from 'node:vm';
import { openScriptPage } from '../../../backoffice/packs/scriptPage.ts';
import type { App } from '../app.ts';
import type { View } from '../screen.ts';

/**
 * Runs what the app injects into a web view. The only part of the page that exists is the frame in which the
 * scripts of print packs run on their own.
 */
export function openWebView(view: View, app: App): vm.Context {
  const say = (data: string): void =>
    app.soon(() =>
      app.call('RNCWebViewMessagingModule', 'onMessage', {
        nativeEvent: { data },
        messagingModuleName: view.props.messagingModuleName,
      }),
    );
  const run = openScriptPage(say);
  say('open');
  return vm.createContext({
    frame: {
      contentWindow: {
        postMessage: (script: string) => void app.device.line.track(Promise.resolve(run(script))),
      },
    },
  });
}
