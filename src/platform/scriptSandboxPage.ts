import { sha256 } from '@noble/hashes/sha2';
import { utf8ToBytes } from '@noble/hashes/utils';

/**
 * Inner frame, which runs the scripts that it receives. WebRTC is removed first, because no security policy keeps a
 * page from sending data with it. Frames that a script opens in here can run nothing but this code.
 */
const FRAME_SCRIPT = `delete window.RTCPeerConnection;
delete window.webkitRTCPeerConnection;
addEventListener('message', ({ data }) => (0, eval)(data));
parent.postMessage('open', '*');`;

/** Outer page, which passes scripts to the frame and their messages to the app. */
const PAGE_SCRIPT = `const frame = document.createElement('iframe');
addEventListener('message', ({ source, data }) => {
  if (source !== frame.contentWindow) frame.contentWindow.postMessage(data, '*');
  else if (window.ReactNativeWebView) ReactNativeWebView.postMessage(data);
  else parent.postMessage(data, '*');
});
frame.sandbox = 'allow-scripts';
frame.srcdoc = ${JSON.stringify(`<script>${FRAME_SCRIPT}</script>`).replace('</', '<\\/')};
document.body.append(frame);`;

const hashSource = (script: string): string =>
  `'sha256-${btoa(String.fromCharCode(...sha256(utf8ToBytes(script))))}'`;

/**
 * An empty page for scripts from the back office. They run in a frame without an origin: no storage, no cookies, no
 * access to the page around it. That page's security policy keeps the frame from loading anything and from opening
 * other pages. A web view alone would let a script go to any URL, and open other apps.
 */
export const SCRIPT_SANDBOX_PAGE = `<!doctype html><meta charset="utf-8"><meta http-equiv="Content-Security-Policy" content="default-src 'none'; img-src data: blob:; font-src data:; style-src 'unsafe-inline'; script-src 'unsafe-eval' ${hashSource(FRAME_SCRIPT)} ${hashSource(PAGE_SCRIPT)}"><body><script>${PAGE_SCRIPT}</script>`;
