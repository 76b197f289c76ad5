import { sha256 } from '@noble/hashes/sha2';
import { utf8ToBytes } from '@noble/hashes/utils';

/**
 * Runs what it is sent. It speaks to nobody: pages can call others past every rule that a browser lets one
 * set, so that goes first. Frames that a script opens in here may run nothing but this, too.
 */
const INSIDE = `delete window.RTCPeerConnection;
delete window.webkitRTCPeerConnection;
addEventListener('message', ({ data }) => (0, eval)(data));
parent.postMessage('open', '*');`;

/** Carries scripts in and words out. */
const AROUND = `const frame = document.createElement('iframe');
addEventListener('message', ({ source, data }) => {
  if (source !== frame.contentWindow) frame.contentWindow.postMessage(data, '*');
  else if (window.ReactNativeWebView) ReactNativeWebView.postMessage(data);
  else parent.postMessage(data, '*');
});
frame.sandbox = 'allow-scripts';
frame.srcdoc = ${JSON.stringify(`<script>${INSIDE}</script>`).replace('</', '<\\/')};
document.body.append(frame);`;

const only = (script: string): string =>
  `'sha256-${btoa(String.fromCharCode(...sha256(utf8ToBytes(script))))}'`;

/**
 * An empty page for scripts that come from elsewhere. They run in a frame without an origin: no storage, no
 * cookies, nothing of the page around it. The rules of that page keep the frame from loading anything or
 * going anywhere. A web view alone would follow a script to any address, and open the phone's apps for it.
 */
export const SCRIPT_BOX_PAGE = `<!doctype html><meta charset="utf-8"><meta http-equiv="Content-Security-Policy" content="default-src 'none'; img-src data: blob:; style-src 'unsafe-inline'; script-src 'unsafe-eval' ${only(INSIDE)} ${only(AROUND)}"><body><script>${AROUND}</script>`;
